/*
 * Lets whole games write letters to each other and follows the gifts in them. A letter goes
 * through the host to its reader, while its gift stays reserved with the giver; once accepted, it
 * moves from one save to the other, and if that fails it goes back. PostOffice writes letters and
 * gathers the answers of each game. Where a host or guest lies, the test says the messages of the
 * protocol itself. HandoverTest at the end stops a game or a line at a chosen moment, starts both
 * games again and counts the coins.
 */
#include "game/network/mail/NetworkMailService.h"

#include <unistd.h>

#include "engine/drawing/Window.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/main/GameFlow.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/save/PlayerSaveManager.h"
#include "tests/network/GuestOfALiar.h"
#include "tests/network/mail/SignedLetter.h"
#include "tests/TestContent.h"

namespace {

namespace Protocol = NetworkMailProtocol;
using Words = std::vector<std::string>;

const auto coins = LetterGift::coins;
const auto items = LetterGift::items;

// A host and his guests, who write to each other. They are peers 1, 2 …
struct PostOffice : WholeGames {
    std::map<size_t, Words> heard; // of each player's letters and gifts: "yes: Letter sent."

    explicit PostOffice(int count) : WholeGames(count) {
        for (size_t i = 0; i < size(); ++i) listen(i);
        meet();
        run(0.3);
    }
    // A game that was restarted has to be listened to again if its answers matter, as the test of
    // the closed window does.
    void listen(size_t index) {
        mail(index).operation_finished.connect([this, index](bool success, const std::string& message) {
            heard[index].push_back((success ? "yes: " : "no: ") + message);
        });
    }
    NetworkMailService& mail(size_t index) { return (*this)[index].get<NetworkMailService>(); }
    Player& player(size_t index) { return (*this)[index].player; }
    int peer(size_t index) { return (*this)[index].session.get_local_peer_id(); }
    // Puts a shiny fish of the least weight into the owner's cooler and wraps that same fish as a
    // gift. Its catch_id tells later in whose cooler it is.
    LetterGift fish(size_t owner, const char* species = "bluegill") {
        const auto kind = player(owner).fish_catalog->get_fish_by_id(species);
        const auto caught = make_catch(kind, kind->get_minimum_weight(), FishQuality::SHINY);
        player(owner).inventory->add_catch(caught);
        return LetterGift::caught(caught->catch_id, caught->to_network_dict());
    }

    // Takes the first answer that comes as the one to this letter. Gifts are answered through the
    // same signal, so nothing else of this player may be open.
    std::string write(size_t from, size_t to, const LetterGift& gift = {},
                      const std::string& body = "hello") {
        heard[from].clear();
        mail(from).send_letter({.recipient_peer_id = peer(to),
                                .greeting_id = "dear",
                                .body = body,
                                .salutation_id = "love",
                                .attachment = gift});
        EXPECT_TRUE(run_until([&] { return !heard[from].empty(); }));
        return heard[from].empty() ? "" : heard[from].front();
    }
    // The one with the highest sequence, or an empty letter if there is none.
    Protocol::Letter newest(size_t index) {
        const auto letters = mail(index).get_local_letters();
        const auto newest = std::ranges::max_element(letters, {}, &Protocol::Letter::sequence);
        return newest == letters.end() ? Protocol::Letter() : *newest;
    }
    // Writes a letter that arrives, and tells its id.
    std::string deliver(size_t from, size_t to, const LetterGift& gift = {}) {
        EXPECT_EQ(write(from, to, gift), "yes: Letter sent.");
        // The writer has a copy as well, and it is his newest. The reader's copy has the same id
        // but comes later, so it is waited for.
        const std::string id = newest(from).mail_id;
        EXPECT_TRUE(run_until([&] { return mail(to).get_letter(id).has_value(); }));
        return id;
    }
    // A letter that this game doesn't have gives -1, so that waiting for a state can go on until
    // it arrives.
    Protocol::State state(size_t index, const std::string& id) {
        const auto letter = mail(index).get_letter(id);
        return letter ? letter->state : Protocol::State(-1);
    }
    // Waits until both have this in front of them.
    bool ends(size_t from, size_t to, const std::string& id, Protocol::State end) {
        return run_until([&] { return state(from, id) == end && state(to, id) == end; });
    }
};

TEST(NetworkMailProtocol, TellsWhatCanBeWritten) {
    // Both kinds of line end become "\n", a tab becomes four spaces, and blanks are cut at the end
    // but not at the start. Another control character empties the whole text, unless it stood at
    // the end and was cut. The limit of 2000 holds for the result: 1998 letters, a tab and a "b"
    // make 2003, which is too long.
    const std::pair<std::string, std::string> cases[] = {
        {"  dear\r\nfriend\rand\tall\n\n\n", "  dear\nfriend\nand    all"},
        {" \n\t ", ""},
        {"a\vb", ""},
        {"ab\v", "ab"},
        {"a\x7f", ""},
        {std::string(2000, 'a'), std::string(2000, 'a')},
        {std::string(2001, 'a'), ""},
        {std::string(1998, 'a') + "\tb", ""},
    };
    for (const auto& [typed, written] : cases) {
        EXPECT_EQ(Protocol::sanitize_body(typed), written) << typed;
        // Cleaning a clean text changes nothing, so it does no harm to do it again.
        EXPECT_EQ(Protocol::sanitize_body(written), written);
    }
    // A better fish than was promised is another gift.
    Dictionary fish{{"catch_id", "bluegill:1"}, {"fish_id", "bluegill"}, {"weight_lb", 1.5}, {"quality", 1}};
    const auto fields = [&] {
        return Protocol::attachment_signature_fields(LetterGift::caught("bluegill:1", fish));
    };
    const List before = fields();
    // The weight is written as the text "1.5" and the quality as the number 1. With quality 2 the
    // fields differ, so a signature over the old ones doesn't fit the better fish.
    EXPECT_EQ(before, (List{2, "bluegill:1", "bluegill", "1.5", "0", 1, 0, false}));
    fish.set("quality", 2);
    EXPECT_NE(fields(), before);
}

TEST(NetworkMailService, LettersReachTheirReaderAndNobodyElse) {
    PostOffice post(3);
    post.set_line({.loss = 0.05, .doubling = 0.05, .delay = 0.1});
    // From the host, to the host, and between two guests, who have the host between them.
    const std::pair<size_t, size_t> ways[] = {{0, 1}, {1, 0}, {1, 2}};
    for (const auto& [from, to] : ways) {
        const std::string id = post.deliver(from, to);
        EXPECT_EQ(post.mail(to).get_unread_count(), 1);
        EXPECT_EQ(post.mail(from).get_unread_count(), 0);
        // The writer can't mark his letter as read for the other. That is left to its reader, and
        // then both copies change.
        post.mail(from).mark_read(id);
        post.run(0.5);
        EXPECT_EQ(post.state(to, id), Protocol::SENT_UNREAD);
        post.mail(to).mark_read(id);
        EXPECT_TRUE(post.ends(from, to, id, Protocol::READ));
        EXPECT_EQ(post.mail(to).get_unread_count(), 0);
    }
    // Game 2 was there all the time, yet it has just the letter that was written to it.
    EXPECT_EQ(post.mail(2).get_local_letters().size(), 1u);

    NetworkMailService& mail = post.mail(1);
    // The newest of game 1 is the one it wrote to game 2, which was read there. A reader's own
    // archive takes letters he has sent, too.
    const std::string read = post.newest(1).mail_id, unread = post.deliver(0, 1);
    EXPECT_EQ(mail.get_local_letters().front().mail_id, unread);
    EXPECT_TRUE(mail.archive_local_letter(read) && mail.is_letter_archived(read));
    EXPECT_EQ(mail.get_local_letters(true).size(), 1u);
    EXPECT_TRUE(mail.delete_local_letter(read));
    EXPECT_FALSE(mail.delete_local_letter(read) || mail.archive_local_letter(read) || mail.get_letter(read));
    // Three letters of the loop went to or from this player, and one came after it. Of these four
    // one is deleted.
    EXPECT_EQ(mail.get_local_letters().size(), 3u);

    // The letters belong to the session, so his game shows none of them once he has left.
    post[1].session.disconnect_session();
    EXPECT_TRUE(mail.get_local_letters().empty());
    EXPECT_EQ(mail.get_unread_count(), 0);
}

TEST(NetworkMailService, TellsWhyALetterCantBeSent) {
    PostOffice post(4);
    const char *gone = "no: That player is no longer connected.", *gift = "no: That gift is not available.";
    post.player(1).wallet->credit(10);
    EXPECT_EQ(post.write(1, 1), gone);
    EXPECT_EQ(post.write(1, 2, coins(11)), gift);
    EXPECT_EQ(post.write(1, 2, coins(0)), gift);
    EXPECT_EQ(post.write(1, 2, {}, " \n "), "no: Letter could not be sent.");
    // All he has is in this letter now. The coins are still his but reserved, so not even one more
    // can be given.
    EXPECT_EQ(post.write(1, 2, coins(10)), "yes: Letter sent.");
    EXPECT_EQ(post.write(1, 2, coins(1)), gift);
    EXPECT_EQ(post.player(1).reservations->get_available_fish_coin(), 0);

    // Two players who can't stand each other don't notice it by their letters.
    const std::string letter = post.newest(2).mail_id,
                      blocked = post[1].session.get_local_identity_fingerprint();
    // Blocking cancels the letter that was on its way and sets its coins free.
    ASSERT_TRUE(post[2].get<NetworkPlayerListService>().set_blocked(blocked, "Rude", true));
    ASSERT_TRUE(post.run_until([&] { return post.state(1, letter) == Protocol::CANCELLED; }));
    EXPECT_EQ(post.player(1).reservations->get_available_fish_coin(), 10);
    // The blocked writer is told that his letter was sent and sees it as unread, but it arrives
    // nowhere, and so its coins are not reserved.
    EXPECT_EQ(post.write(1, 2, coins(10)), "yes: Letter sent.");
    EXPECT_EQ(post.player(1).reservations->get_available_fish_coin(), 10);
    EXPECT_EQ(post.newest(1).state, Protocol::SENT_UNREAD);
    // Whoever blocks another can't write to him either. Of three other players two are left for
    // him to choose from.
    EXPECT_EQ(post.write(2, 1), gone);
    EXPECT_TRUE(post.mail(2).get_local_letters().empty());
    EXPECT_EQ(post.mail(2).get_recipient_choices().size(), 2u);

    // Takes a peer number, while write() takes the index of a game: peer 3 is game 2. Sends
    // without waiting for the answers.
    const auto fill_inbox = [&](int peer) {
        for (size_t i = 0; i < Protocol::MAX_RECIPIENT_LETTERS; ++i)
            post.mail(0).send_letter({.recipient_peer_id = peer,
                                      .greeting_id = "to",
                                      .body = "and",
                                      .salutation_id = "from",
                                      .attachment = {}});
    };
    fill_inbox(3);
    EXPECT_EQ(post.write(0, 2), "no: That inbox is full.");
    fill_inbox(2);
    // Game 3 has had no letter from the host yet. This time it is the writer who has too many
    // under way.
    EXPECT_EQ(post.write(0, 3), "no: The session mailbox is full.");
    // The host has just sent MAX_RECIPIENT_LETTERS letters to game 1, but another writer still
    // gets through, so they are counted for each writer.
    post.deliver(3, 1); // nobody fills the mailbox of others
    post[2].session.disconnect_session();
    // Once the absent reader is given up, his letters no longer count against the host, who can
    // write again.
    post.run(125); // until nobody waits for him any more
    post.deliver(0, 3);
}

// Under another number, but with the same key.
TEST(NetworkMailService, WhoeverWasAwayForAMomentFindsHisLetters) {
    PostOffice post(3);
    // Twenty seconds are short enough for his letters to be kept for him.
    const auto leave = [&] {
        post[2].session.disconnect_session();
        post.run(20);
    };
    for (const size_t from : {0, 1}) {
        PlayerWallet &giver = *post.player(from).wallet, &taker = *post.player(2).wallet;
        giver.restore_balance(50);
        const int64_t before = taker.get_balance();
        // One letter stays unread and the other is read before he leaves, so that both states have
        // to come back with him.
        const std::string unread = post.deliver(from, 2), gift = post.deliver(from, 2, coins(50));
        post.mail(2).mark_read(gift);
        ASSERT_TRUE(post.ends(from, 2, gift, Protocol::READ));
        leave();
        post.join(2);
        ASSERT_TRUE(post.run_until([&] {
            return post.state(2, gift) == Protocol::READ && post.state(2, unread) == Protocol::SENT_UNREAD;
        }));
        // The gift was promised to his old number and must still reach him under the new one.
        post.mail(2).accept_gift(gift);
        EXPECT_TRUE(post.ends(from, 2, gift, Protocol::ACCEPTED));
        EXPECT_EQ(giver.get_balance(), 0);
        EXPECT_EQ(taker.get_balance(), before + 50);
    }
    // Whoever stays away leaves everybody what is his.
    post.player(0).wallet->restore_balance(50);
    const std::string gift = post.deliver(0, 2, coins(50));
    leave();
    // Takes longer than run_until() usually waits. Nobody accepted the gift, so the coins can be
    // spent again.
    EXPECT_TRUE(post.run_until([&] { return post.state(0, gift) == Protocol::CANCELLED; }, 150));
    EXPECT_EQ(post.player(0).reservations->get_available_fish_coin(), 50);
}

// The host begins to count anew when he is back, and so must his reader.
TEST(NetworkMailService, WhoeverComesBackWritesOn) {
    PostOffice post(2);
    for (size_t i = 0; i < Protocol::MAX_RECIPIENT_LETTERS; ++i) {
        post.deliver(1, 0);
        post.run(0.5); // nobody writes faster
    }
    // The host has read none of them. Joining anew makes room, and the next letter, with a gift,
    // goes all the way.
    EXPECT_EQ(post.write(1, 0), "no: That inbox is full.");
    post.join(1);
    post.player(1).wallet->credit(5);
    const std::string gift = post.deliver(1, 0, coins(5));
    post.mail(0).accept_gift(gift);
    EXPECT_TRUE(post.ends(1, 0, gift, Protocol::ACCEPTED));
}

TEST(NetworkMailService, AGiftChangesHandsOnce) {
    PostOffice post(3);
    post.set_line({.loss = 0.05, .doubling = 0.05, .delay = 0.1});
    const std::pair<size_t, size_t> ways[] = {{0, 1}, {1, 0}, {1, 2}};
    for (const auto& [from, to] : ways) {
        Player &giver = post.player(from), &taker = post.player(to);
        // The wallets are set anew for each way, since the players take turns at giving. Coffee is
        // left over from the way before, so it is counted against what was there.
        giver.wallet->restore_balance(80);
        taker.wallet->restore_balance(5);
        giver.bag->add_item("coffee", 3);
        const LetterGift fish = post.fish(from);
        const std::string catch_id = fish.catch_id;
        const int64_t given = giver.bag->get_quantity("coffee") - 2,
                      taken = taker.bag->get_quantity("coffee");

        for (const LetterGift& gift : {coins(50), fish, items("coffee", 2)}) {
            const std::string id = post.deliver(from, to, gift);
            // A letter can't be thrown away with the gift still in it. After the gift is accepted
            // it can.
            EXPECT_FALSE(post.mail(to).delete_local_letter(id));
            post.heard[to].clear();
            // Ten presses on a line that loses and doubles packets, and one more when all is over,
            // may move the gift once and give one answer.
            for (int press = 0; press < 10; ++press) post.mail(to).accept_gift(id);
            EXPECT_TRUE(post.ends(from, to, id, Protocol::ACCEPTED));
            post.mail(to).accept_gift(id);
            // Time for a second answer to arrive, if there were one.
            post.run(0.3);
            EXPECT_EQ(post.heard[to], (Words{"yes: Gift accepted."}));
            EXPECT_TRUE(post.mail(to).delete_local_letter(id));
        }
        // Fifty coins went over: 80 became 30, and 5 became 55.
        EXPECT_EQ(giver.wallet->get_balance(), 30);
        EXPECT_EQ(taker.wallet->get_balance(), 55);
        EXPECT_EQ(giver.bag->get_quantity("coffee"), given);
        EXPECT_EQ(taker.bag->get_quantity("coffee"), taken + 2);
        EXPECT_FALSE(giver.inventory->contains_catch_id(catch_id));
        // It is the same fish, with its id and quality, and the taker's log counts it as
        // discovered.
        const auto caught = taker.inventory->get_catch_by_id(catch_id);
        ASSERT_TRUE(caught);
        EXPECT_EQ(caught->quality, FishQuality::SHINY);
        EXPECT_TRUE(taker.collection_log->has_discovered_quality("bluegill", FishQuality::SHINY));
    }
}

// The giver has another version of the game. What he gives is worth what the taker's own game says, and a
// fish that it doesn't know stays where it is.
TEST(NetworkMailService, AFishOfAnOlderOrNewerGameCanBeGivenToo) {
    PostOffice post(3);
    for (const auto& [from, to] : {std::pair<size_t, size_t>(0, 1), {1, 0}, {1, 2}}) {
        for (const char* species : {"bluegill", "kraken"}) {
            const auto fish = make_fish(species);
            // A range of the giver's own. His fish weighs 150, more than the taker's game allows
            // for a bluegill, so it arrives with the most that this game knows.
            fish->weight_min_lb = 100;
            fish->weight_max_lb = 200;
            const auto caught = make_catch(fish, 150);
            post.player(from).inventory->add_catch(caught);
            const std::string id =
                post.deliver(from, to, LetterGift::caught(caught->catch_id, caught->to_network_dict()));
            post.mail(to).accept_gift(id);
            // Null for the kraken. Then the gift is recalled and the fish is still in the giver's
            // cooler.
            const auto known = post.player(to).fish_catalog->get_fish_by_id(species);
            EXPECT_TRUE(post.ends(from, to, id, known ? Protocol::ACCEPTED : Protocol::ATTACHMENT_RECALLED));
            EXPECT_EQ(post.player(from).inventory->contains_catch_id(caught->catch_id), !known);
            const auto taken = post.player(to).inventory->get_catch_by_id(caught->catch_id);
            // Stops the test if just one of them is null, so known can be used below wherever
            // taken is set.
            ASSERT_EQ(bool(taken), bool(known));
            EXPECT_TRUE(!taken || taken->weight_lb == known->get_maximum_weight());
        }
    }
}

TEST(NetworkMailService, NothingElseIsKeptOfAGift) {
    WholeGames games(1);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    FalseGuest vandal(5);
    ASSERT_EQ(vandal.visit(games, games[0].session), NetworkProtocol::NONE);
    const auto kind = fish_catalog()->get_fish_by_id("bluegill");
    const auto fish = make_catch(kind, kind->get_minimum_weight());
    // Written without the sending service, which would not let the next lines add what they add.
    Dictionary letter = Entries<Protocol::SendRequest>::write(
        make_signed_letter("x:1", games[0].session.get_session_id(),
                           LetterGift::caught(fish->catch_id, fish->to_network_dict()), 5, 0, 2, 1));
    // Refers into the letter itself, so what is set here is sent along.
    Dictionary& caught = *letter.find("attachment")->to_dictionary()->find("catch")->to_dictionary();
    caught.set("pockets", std::string(10'000, 'x'));
    vandal.say(NetworkPeer::HOST, Call::SUBMIT_MAIL, {letter}, NetworkProtocol::MAIL_RELIABLE_CHANNEL);
    const auto letters = [&] { return games[0].get<NetworkMailService>().get_local_letters(); };
    ASSERT_TRUE(games.run_until([&] { return letters().size() == 1; }, 30));
    // The letter is accepted, but the fish in it is the one that was caught, without the pockets.
    EXPECT_EQ(letters()[0].attachment.fish, fish->to_network_dict());
}

TEST(NetworkMailService, AGiftThatFindsNoPlaceStaysWithItsGiver) {
    PostOffice post(2);
    for (const auto& [from, to] : {std::pair<size_t, size_t>(0, 1), {1, 0}}) {
        Player &giver = post.player(from), &taker = post.player(to);
        giver.wallet->restore_balance(50);
        // The trouble starts when the letter has already arrived, so it hits the handover and not
        // the sending. Afterwards the giver has his 50 coins, none of them reserved, and no gift
        // is left on his list. Saving is mended in both games for what comes next.
        const auto refuses = [&](const LetterGift& gift, const std::function<void()>& hinder,
                                 const char* message) {
            const std::string id = post.deliver(from, to, gift);
            hinder();
            post.heard[to].clear();
            post.mail(to).accept_gift(id);
            EXPECT_TRUE(post.ends(from, to, id, Protocol::ATTACHMENT_RECALLED)) << message;
            EXPECT_EQ(post.heard[to], (Words{message}));
            EXPECT_EQ(giver.wallet->get_balance(), 50);
            EXPECT_EQ(giver.reservations->get_available_fish_coin(), 50);
            EXPECT_TRUE(giver.reservations->get_sent_gifts().empty());
            post[from].spoil_saves(false);
            post[to].spoil_saves(false);
        };
        // Whoever has no room can make some, and the letter waits for him.
        giver.bag->add_item("coffee", 2);
        const int64_t most = taker.item_catalog->get_item_by_id("coffee")->max_stack;
        // Leaves room for one coffee, and two are coming.
        taker.bag->add_item("coffee", most - taker.bag->get_quantity("coffee") - 1);
        while (int(taker.inventory->get_all_catches().size()) < taker.cooler_capacity->get_capacity())
            post.fish(to);
        const LetterGift fish = post.fish(from);
        const std::pair<LetterGift, const char*> crowded[] = {
            {fish, "no: Your cooler is full. Make room there first."},
            {items("coffee", 2), "no: Your bag has no room for 2 more coffee. Use some first."}};
        for (const auto& [gift, message] : crowded) {
            const std::string id = post.deliver(from, to, gift);
            post.heard[to].clear();
            post.mail(to).accept_gift(id);
            post.run(0.3);
            EXPECT_EQ(post.heard[to], (Words{message}));
            // A lack of room is no end for the letter. It stays as it was and can be accepted
            // later.
            EXPECT_EQ(post.state(to, id), Protocol::SENT_UNREAD);
            // Makes room for what was just refused. The second try must then succeed with the same
            // letter.
            if (gift.type == LetterGift::FISH)
                taker.inventory->replace_all_catches({}, 1);
            else
                taker.bag->remove_item("coffee");
            post.mail(to).accept_gift(id);
            EXPECT_TRUE(post.ends(from, to, id, Protocol::ACCEPTED)) << message;
        }
        EXPECT_FALSE(giver.inventory->contains_catch_id(fish.catch_id));
        // The same gift fails once because the giver can't save and once because the taker can't.
        // The taker is told something different, but the coins end up in the same place.
        refuses(
            coins(20), [&] { post[from].spoil_saves(true); }, "no: Gift returned to sender.");
        refuses(
            coins(20), [&] { post[to].spoil_saves(true); }, "no: Gift could not be transferred.");

        const std::string id = post.deliver(from, to, coins(20));
        post.mail(to).decline_gift(id);
        EXPECT_TRUE(post.ends(from, to, id, Protocol::DECLINED));
        EXPECT_EQ(giver.reservations->get_available_fish_coin(), 50);
        // Too late: a declined gift can't be accepted any more.
        post.mail(to).accept_gift(id);
        post.run(0.3);
        EXPECT_EQ(post.state(to, id), Protocol::DECLINED);
    }
}

// Whatever a host tells of a letter, its gift comes once, when its reader has accepted it, and then it is
// his.
TEST(NetworkMailService, AHostNeitherDoublesAGiftNorTakesItBack) {
    WholeGames games(1);
    NetworkSession& session = games[0].session;
    auto& mail = games[0].get<NetworkMailService>();
    PlayerWallet& wallet = *games[0].player.wallet;
    wallet.restore_balance(100);
    FalseHost host(games, 5);
    host.spawn_list = {FalseHost::spawn_entry(6, 7, "Ann")};
    // The false host's key is unknown here, so the question whether to trust it is answered with
    // yes.
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    const auto join = [&] {
        session.disconnect_session();
        games.run(0.3);
        ASSERT_TRUE(session.join_direct(format("127.0.0.1:%d", host.port())));
        // The false host is not one of the games and does nothing by itself, so it has to listen
        // while they run. A failed ASSERT leaves this lambda, not the whole test.
        ASSERT_TRUE(games.run_until([&] { return host.listen(), session.is_authenticated_peer(7); }));
    };
    const auto say = [&](Call call, const Value& words) {
        host.say(host.guest, call, {words}, NetworkProtocol::MAIL_RELIABLE_CHANNEL);
        for (int i = 0; i < 10; ++i) games.step(), host.listen();
    };
    // Ann has written it, and the host tells what he likes of it.
    const auto write = [&](const std::string& id, const LetterGift& gift, size_t reader = 0) {
        return make_signed_letter(id, session.get_session_id(), gift, 6, reader, 7, host.guest);
    };
    // Takes a copy, so the letters below keep the state they were written with.
    const auto tell = [&](Protocol::Letter letter, Protocol::State state, const std::string& transfer_id) {
        letter.state = state;
        letter.transfer_id = transfer_id;
        say(Call::RECEIVE_PRIVATE_LETTER, to_value(letter));
    };
    // The three steps of a handover as a host tells them: the letter is pending under a transfer
    // id, the recipient prepares, and he is awarded. Gives back the balance after that.
    const auto hand_over = [&](const Protocol::Letter& letter, const std::string& transfer_id) {
        tell(letter, Protocol::ACCEPTANCE_PENDING, transfer_id);
        say(Call::PREPARE_RECIPIENT, transfer_id);
        say(Call::AWARD_RECIPIENT, transfer_id);
        return wallet.get_balance();
    };
    join();
    const Protocol::Letter letter = write("a", coins(50)), unwanted = write("b", coins(50));
    for (const Protocol::Letter& each : {letter, unwanted, write("c", coins(50), 3)})
        tell(each, Protocol::SENT_UNREAD, "");
    EXPECT_EQ(mail.get_local_letters().size(), 2u); // one was for somebody else
    // The reader has not accepted this one, so the host's words alone bring him nothing and he
    // still has 100.
    EXPECT_EQ(hand_over(unwanted, "1"), 100);
    mail.accept_gift("a");
    EXPECT_EQ(hand_over(letter, "2"), 150);
    tell(letter, Protocol::ACCEPTED, "2");

    // Once more, as it is or under another name.
    Protocol::Letter again = letter;
    again.mail_id = "d";
    // The same letter, the same under a new id, and another gift under the old id. Accepting them
    // adds nothing to the 150, and recalling them takes nothing away.
    for (const Protocol::Letter& each : {letter, again, write("a", coins(70))}) {
        tell(each, Protocol::SENT_UNREAD, "");
        mail.accept_gift(each.mail_id);
        EXPECT_EQ(hand_over(each, "3"), 150);
        tell(each, Protocol::ATTACHMENT_RECALLED, "3");
        EXPECT_EQ(wallet.get_balance(), 150);
    }
    // His letters are gone from view after he has left, but the gift must still count as received.
    join();
    Protocol::Letter later = letter;
    // Names the number he has on this visit, so that the letter is taken as his and the gift is
    // really put to the test.
    later.recipient_peer_id = host.guest;
    tell(later, Protocol::SENT_UNREAD, "");
    ASSERT_EQ(mail.get_local_letters().size(), 1u);
    mail.accept_gift("a");
    EXPECT_EQ(hand_over(later, "4"), 150);
    tell(later, Protocol::ATTACHMENT_RECALLED, "4");
    EXPECT_EQ(wallet.get_balance(), 150);

    // What can't be given isn't taken either.
    const auto fish = make_catch(games[0].player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    const LetterGift impossible[] = {items("art_kit", 1), coins(INT64_MAX / 2),
                                     LetterGift::caught("", fish->to_network_dict())};
    for (const LetterGift& gift : impossible) {
        // The place in the array gives the ids e0, e1 and e2. This works since gift refers to the
        // element and is no copy.
        const std::string id = format("e%d", &gift - impossible);
        const Protocol::Letter odd = write(id, gift);
        tell(odd, Protocol::SENT_UNREAD, "");
        mail.accept_gift(id);
        EXPECT_EQ(hand_over(odd, id), 150);
        tell(odd, Protocol::ATTACHMENT_RECALLED, id);
    }
    EXPECT_FALSE(games[0].player.bag->owns_item("art_kit"));
    EXPECT_TRUE(games[0].player.inventory->get_all_catches().empty());
}

TEST(NetworkMailService, AHostFillsNoMailboxInTheNameOfMany) {
    GuestOfALiar guest;
    const auto& mail = guest[0].get<NetworkMailService>();
    int letters = 0;
    for (size_t writer = 1; writer < TestIdentities::COUNT; ++writer) {
        const int peer = int(writer) + 10;
        guest.hear(Call::RECEIVE_PEER_SPAWN, FalseHost::spawn_entry(writer, peer, "Ann"));
        // The first writer sends one letter, the others as many as one inbox takes from a writer.
        for (size_t i = 0; i < (writer == 1 ? 1 : Protocol::MAX_RECIPIENT_LETTERS); ++i) {
            auto letter = make_signed_letter(format("%d", ++letters), guest.session.get_session_id(), {},
                                             writer, 0, peer, guest.host.guest);
            letter.sequence = letters;
            guest.host.say(guest.host.guest, Call::RECEIVE_PRIVATE_LETTER, {to_value(letter)},
                           NetworkProtocol::MAIL_RELIABLE_CHANNEL);
            if (i % 10 == 0) guest.step(), guest.host.listen();
        }
    }
    guest.run(0.5);
    EXPECT_GT(letters, 700);
    // The game keeps 500 of more than 700. Letter 1 came before all others and is still there, so
    // it isn't simply the oldest that have to go.
    EXPECT_EQ(mail.get_local_letters().size(), 500u);
    EXPECT_TRUE(mail.get_letter("1")) << "the only one of its writer";
}

// His disk still works on it when the giver, or the whole game, is gone. He can't have spent it meanwhile.
TEST(NetworkMailService, AGiftThatComesTooLateStaysWithItsGiver) {
    PostOffice post(3);
    post.window = Vec2i(64, 36);
    // The window is set before, so that the game has it when it starts again.
    post.restart(2);
    std::atomic<int> wait_ms = 0;
    // Fails nothing, but holds up a SYNC for as many real milliseconds as wait_ms says. It counts
    // down while the test goes on, so a smaller number set later ends the wait early. That is why
    // wait_ms is atomic.
    post[2].instance.files().fails = [&](Files::Step step, const Files::Path&) {
        for (; step == Files::Step::SYNC && wait_ms > 0; --wait_ms) ::usleep(1000);
        return false;
    };
    post.join(2);
    PlayerWallet &giver = *post.player(1).wallet, &taker = *post.player(2).wallet;
    // First the giver leaves, then the host.
    for (const size_t leaving : {1, 0}) {
        giver.restore_balance(50);
        const std::string id = post.deliver(1, 2, coins(50));
        // Saves what was open before, so that the long wait meets the gift.
        EXPECT_TRUE(post[2].get<PlayerSaveManager>().save_if_dirty());
        wait_ms = 5000;
        post.mail(2).accept_gift(id);
        // The coins show in his wallet while the disk is still busy with them.
        EXPECT_TRUE(post.run_until([&] { return taker.get_balance() == 50; }));
        bool has_spent = false;
        // He tries to spend them at once. This may not go through, or they would be gone when the
        // giver gets them back.
        post[2].get<PlayerSaveManager>().commit({.make = [&] { return taker.debit(50); },
                                                 .finished = [&](bool is_saved) { has_spent = is_saved; }});
        post[leaving].session.disconnect_session();
        if (leaving == 1) post.run(0.5);
        // Shortens what is left of the five seconds to a tenth, so the save ends after the other
        // has gone.
        wait_ms = 100;
        post.run(1);
        EXPECT_EQ(giver.get_balance(), 50) << leaving;
        EXPECT_FALSE(has_spent || taker.get_balance() > 0) << leaving;
        if (leaving == 1) post.join(1);
    }
}

// The game is over while the disk still saves it, or while it is busy with something else, so that he can't
// hear that it went back.
TEST(NetworkMailService, AGiftThatWentBackIsGivenUpThoughTheGameEnds) {
    // First the gift is saved and then recalled while the disk has other work. In the second round
    // its own save is still under way when the session ends.
    for (const bool has_arrived : {true, false}) {
        SCOPED_TRACE(has_arrived);
        std::atomic<int> wait_ms = 0;
        GuestOfALiar guest(Vec2i(64, 36));
        guest[0].instance.files().fails = [&](Files::Step step, const Files::Path&) {
            for (; step == Files::Step::SYNC && wait_ms > 0; --wait_ms) ::usleep(1000);
            return false;
        };
        auto& saves = guest[0].get<PlayerSaveManager>();
        const auto say = [&](Call call, const Value& word) {
            guest.hear(call, word, NetworkProtocol::MAIL_RELIABLE_CHANNEL);
        };
        auto letter =
            make_signed_letter("a", guest.session.get_session_id(), coins(50), 6, 0, 1, guest.host.guest);
        const auto tell = [&](Protocol::State state) {
            letter.state = state;
            say(Call::RECEIVE_PRIVATE_LETTER, to_value(letter));
        };
        tell(Protocol::SENT_UNREAD);
        guest[0].get<NetworkMailService>().accept_gift("a");
        // The host names the transfer in the letter, and the next two messages refer to it.
        letter.transfer_id = "1";
        tell(Protocol::ACCEPTANCE_PENDING);
        say(Call::PREPARE_RECIPIENT, "1");
        EXPECT_TRUE(saves.save_if_dirty());
        if (!has_arrived) wait_ms = 5000;
        say(Call::AWARD_RECIPIENT, "1");
        if (has_arrived) {
            // Waits until the gift is saved. He has the coins then but can't use them yet, since
            // the host may still recall it.
            saves.finish_changes();
            EXPECT_EQ(guest.player.reservations->get_available_fish_coin(), 0); // or he could spend it
            // Keeps the disk busy with the coffee, so that the recall which follows can't be
            // carried out right away.
            wait_ms = 5000;
            saves.commit({.make = [&] { return guest.player.bag->add_item("coffee"); }});
            tell(Protocol::ATTACHMENT_RECALLED);
        }
        // In both rounds the coins are still in the wallet at this point.
        EXPECT_EQ(guest.player.wallet->get_balance(), 50);
        wait_ms = 50;
        // No step is run after this, so leaving must itself see to it that the coins are given up.
        guest.session.disconnect_session();
        EXPECT_EQ(guest.player.wallet->get_balance(), 0);
    }
}

// His host is gone before the wait is over. In his next game he waits just as long.
TEST(NetworkMailService, WhoeverLeavesWaitsForEveryGiftAnew) {
    PostOffice post(2);
    auto& flow = post[1].get<GameFlow>();
    for (const bool is_first : {true, false}) {
        post.player(0).wallet->restore_balance(50);
        const std::string id = post.deliver(0, 1, coins(50));
        post.mail(1).accept_gift(id);
        // Now he has accepted and the handover is not over. The line is cut, so he can't hear how
        // it ends.
        ASSERT_TRUE(post.run_until([&] { return post.mail(1).is_handing_over(); }));
        post.line(1).set_cut(true);
        flow.return_to_title();
        // He asked to leave, but half a second later the game still holds him back for the gift.
        post.run(0.5);
        EXPECT_TRUE(flow.is_playing()) << is_first;
        post[1].session.disconnect_session();
        // With the host lost there is nothing to wait for, and the game ends at once. The second
        // round shows that this leaves no trace: the next gift holds him back again.
        post[1].session.server_lost.emit();
        EXPECT_FALSE(flow.is_playing());
        post.run(4);
        post.line(1).set_cut(false);
        flow.continue_game();
        post.join(1);
    }
}

// He hears late that it has arrived.
TEST(NetworkMailService, AGiverWhoClosesTheWindowHasHisGiftNoMore) {
    PostOffice post(2);
    post.window = Vec2i(64, 36);
    post.restart(1);
    post.listen(1);
    post.join(1);
    // Gives the host time to take the gift before the giver hears of it.
    post.line(1).set_quality({.delay = 0.1});
    post.player(1).wallet->credit(50);
    const std::string id = post.deliver(1, 0, coins(50));
    post.mail(0).accept_gift(id);
    EXPECT_TRUE(post.run_until([&] { return post.state(0, id) == Protocol::ACCEPTED; }));
    Instance& game = post[1].instance;
    // Asked to close in between. The game has to run on until it knows that the gift has arrived,
    // and then stop by itself.
    game.window()->ask_to_close();
    EXPECT_TRUE(post.run_until([&] { return !game.is_running(); }));
    // Started again, it shows what was saved: the coins are gone from the giver, and the host has
    // them once.
    post.restart(1);
    EXPECT_EQ(post.player(0).wallet->get_balance(), 50);
    EXPECT_EQ(post.player(1).wallet->get_balance(), 0);
}

// ---- However the game ends while a gift changes hands: afterwards it is there

struct HandoverTest : testing::TestWithParam<std::pair<size_t, size_t>> {
    const size_t from = GetParam().first, to = GetParam().second;
    std::unique_ptr<PostOffice> post;

    // Nothing of what it still does reaches its disk.
    void kill(size_t index) {
        (*post)[index].instance.files().fails = [](Files::Step, const Files::Path&) { return true; };
        post->end(index);
    }
    void leave(size_t index) { (*post)[index].get<GameFlow>().return_to_title(); }
    // How many coins there are after fifty were given away, and both games were started again.
    int64_t count_after(const std::function<bool()>& moment, const std::function<void()>& disaster) {
        // Between guests 1 and 2 this makes three games, since the host is needed as well.
        post = std::make_unique<PostOffice>(int(std::max(from, to)) + 1);
        // Saved before the letter is written, so that a killed game can't lose the coins for
        // another reason than the gift.
        post->player(from).wallet->credit(50);
        (*post)[from].get<PlayerSaveManager>().save_if_dirty();
        post->mail(to).accept_gift(post->deliver(from, to, coins(50)));
        EXPECT_TRUE(post->run_until(moment));
        disaster();
        // Long enough for the others to notice that somebody is silent, and to settle the gift
        // without him.
        post->run(NetworkPeer::MOST_SILENCE + 2);
        int64_t coins = 0;
        for (const size_t index : {from, to}) {
            // Started again, each game tells what its disk holds and not what it had in mind.
            post->restart(index);
            coins += post->player(index).wallet->get_balance();
        }
        return coins;
    }
};

TEST_P(HandoverTest, NoGiftIsLostAndNoneIsDoubledButInTheMomentOfItsArrival) {
    // The line that is cut belongs to the higher index, which is a guest in each pair: 1, 1 and 2.
    const std::pair<const char*, std::function<void()>> disasters[] = {
        {"the sender's game is killed", [this] { kill(from); }},
        {"the recipient's game is killed", [this] { kill(to); }},
        {"a line is cut", [this] { post->line(std::max(from, to)).set_cut(true); }},
    };
    const auto has_left = [this] { return post->player(from).wallet->get_balance() == 0; };
    const auto has_come = [this] { return post->player(to).wallet->get_balance() == 50; };
    const bool is_host_among_them = from == 0 || to == 0; // then it comes as soon as it has left
    for (const auto& [what, disaster] : disasters) {
        const int64_t early = count_after(has_left, disaster), late = count_after(has_come, disaster);
        // A sum of 50 means that one of them has the coins, 100 that both do. Zero would mean that
        // the gift is lost, and that is not allowed at either moment.
        EXPECT_TRUE(early == 50 || (is_host_among_them && early == 100)) << what << ": " << early;
        EXPECT_TRUE(late == 50 || late == 100) << what << ": " << late;
    }
}

TEST_P(HandoverTest, WhoeverLeavesJustThenHarmsNobody) {
    // The set drops doubles. With the host in the pair two players take turns at leaving; between
    // guests there are three, as the host may leave too.
    for (const size_t index : std::set{from, to, size_t(0)})
        for (const size_t owner : {from, to}) {
            // Either the coins have just left the giver, or they have just come to the taker.
            // Leaving is orderly, unlike a kill, so the sum must be exactly 50.
            const auto has_changed = [&] {
                return post->player(owner).wallet->get_balance() == (owner == from ? 0 : 50);
            };
            EXPECT_EQ(count_after(has_changed, [&] { leave(index); }), 50)
                << index << " as soon as " << owner;
        }
}

// The host gives, a guest gives to the host, and a guest gives to another guest.
INSTANTIATE_TEST_SUITE_P(All, HandoverTest,
                         testing::Values(std::pair(0, 1), std::pair(1, 0), std::pair(1, 2)));

} // namespace
