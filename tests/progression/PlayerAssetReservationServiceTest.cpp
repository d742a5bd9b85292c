/*
 * Checks how gifts attached to letters are held back from a player's wallet, bag and cooler until
 * they are sent. A gift is reserved under an id, which lowers what is free, and is then either
 * released or taken out by commit_removal. What was sent under a transfer id can come back later,
 * unless it has been forgotten.
 */
#include "tests/Holdings.h"

namespace {

const auto coins = LetterGift::coins;
const auto items = LetterGift::items;
LetterGift fish(const std::string& id) { return LetterGift::caught(id, {}); }

TEST(PlayerAssetReservationService, KnowsAnAttachmentWhenItSeesOne) {
    Holdings player;
    // No gift at all is valid too. The others include the limits of 1 and 1000000000 coins and 999
    // of one item, and each must survive being written and read.
    for (const LetterGift& good :
         {LetterGift(), coins(1), coins(1000000000), fish("minnow:1"), items("snack", 999)}) {
        EXPECT_TRUE(player.letters.validate_attachment(good));
        EXPECT_EQ(Entries<LetterGift>::read(to_value(good)), good);
    }
    for (const LetterGift& bad :
         {LetterGift{.type = 4}, coins(0), coins(1000000001), fish(""), fish(std::string(161, 'x')),
          items("worms", 1), items("krill", 1), items("snack", 1000)})
        EXPECT_FALSE(player.letters.validate_attachment(bad));
    // Reading is strict: a missing or additional key makes it fail, and so does a type or amount
    // given as a floating-point number.
    for (const Dictionary& odd :
         {Dictionary(), Dictionary{{"type", 0}, {"amount", 1}}, Dictionary{{"type", 0.0}},
          Dictionary{{"type", 1}, {"amount", 5.0}}, Dictionary{{"type", 1}},
          Dictionary{{"type", 1}, {"amount", 5}, {"item_id", "snack"}}})
        EXPECT_FALSE(Entries<LetterGift>::read(odd));
}

TEST(PlayerAssetReservationService, LeavesTheRestFree) {
    Holdings player;
    auto& letters = player.letters;
    player.wallet.credit(100);
    player.bag.add_item("snack", 3);
    const std::string carp = player.catch_fish(), loved = player.catch_fish();
    player.cooler.set_catch_favorited(loved, true);
    int changes = 0;
    letters.reservations_changed.connect([&] { ++changes; });

    // An empty gift is accepted but holds nothing, so it isn't among the three changes counted
    // below.
    EXPECT_TRUE(letters.reserve("empty", {}));
    EXPECT_FALSE(letters.has_reservation("empty"));
    EXPECT_TRUE(letters.reserve("a", coins(60)) && letters.reserve("b", items("snack", 2)) &&
                letters.reserve("c", fish(carp)));
    EXPECT_EQ(changes, 3);
    // With 60 of 100 coins held, 41 is one too many. The other cases are an id already in use, an
    // empty and an overlong id, more snacks than the one left, and fish that are held, favorited
    // or not there.
    for (const auto& [id, attachment] : {std::pair(std::string("d"), coins(41)),
                                         {"a", coins(1)},
                                         {"", coins(1)},
                                         {std::string(97, 'x'), coins(1)},
                                         {"d", items("snack", 2)},
                                         {"d", fish(carp)},
                                         {"d", fish(loved)},
                                         {"d", fish("minnow:lost")}})
        EXPECT_FALSE(letters.reserve(id, attachment));
    EXPECT_EQ(letters.get_available_fish_coin(), 40);
    EXPECT_EQ(letters.get_available_item_quantity("snack"), 1);
    EXPECT_TRUE(letters.is_fish_reserved(carp));

    player.wallet.debit(70); // somebody did not ask
    // Only 30 coins are left against 60 reserved. The free amount stops at 0 instead of going to
    // -30, and the removal fails because the coins aren't there.
    EXPECT_EQ(letters.get_available_fish_coin(), 0);
    EXPECT_FALSE(letters.commit_removal("a"));
    EXPECT_TRUE(letters.release("a"));
    EXPECT_FALSE(letters.release("a"));
    // Drops "b" and "c" with one signal, the fifth after three reservations and one release. The
    // second call finds nothing and stays silent.
    letters.release_all();
    letters.release_all();
    EXPECT_EQ(changes, 5);
    EXPECT_EQ(letters.get_available_fish_coin(), 30);
}

TEST(PlayerAssetReservationService, HandsOverExactlyWhatItHeld) {
    Holdings player;
    auto& letters = player.letters;
    player.wallet.credit(100);
    player.bag.add_item("snack", 3);
    const std::string carp = player.catch_fish(), bass = player.catch_fish();
    letters.reserve("a", coins(60));
    letters.reserve("b", items("snack", 3));
    letters.reserve("c", fish(carp));
    EXPECT_TRUE(letters.commit_removal("a") && letters.commit_removal("b"));
    EXPECT_FALSE(letters.commit_removal("a"));
    EXPECT_EQ(player.wallet.get_balance(), 40);
    EXPECT_FALSE(player.bag.owns_item("snack"));

    EXPECT_FALSE(letters.commit_removal("c")); // a fish needs its transfer
    // The transfer has to name the very fish held under the id, and "c" holds the carp.
    EXPECT_FALSE(letters.authorize_mail_transfer("c", bass, "t"));
    EXPECT_TRUE(letters.authorize_mail_transfer("c", carp, "t"));
    // The cooler gives up a held fish only if both the reservation and the transfer match. Neither
    // failed attempt uses up the permission, as the commit below still succeeds.
    EXPECT_EQ(player.cooler.remove_reserved_catch_for_mail_transfer(carp, "c", "other"), nullptr);
    EXPECT_EQ(player.cooler.remove_reserved_catch_for_mail_transfer(carp, "b", "t"), nullptr);
    EXPECT_TRUE(letters.commit_removal("c", "t"));
    EXPECT_FALSE(letters.is_fish_reserved(carp) || player.cooler.contains_catch_id(carp));
    EXPECT_TRUE(player.cooler.remove_reserved_catch_for_mail_transfer(bass, "", "")); // nobody holds this one
}

TEST(PlayerAssetReservationService, KeepsWhatComesBackUntilThereIsRoom) {
    Holdings player;
    auto& letters = player.letters;
    player.wallet.credit(50);
    player.bag.add_item("coffee", 10); // as many as one can carry
    const std::string carp = player.catch_fish();
    letters.reserve("a", items("coffee", 4));
    letters.reserve("b", coins(50));
    letters.reserve("c", fish(carp));
    EXPECT_TRUE(letters.commit_removal("a", "1") && letters.commit_removal("b", "2") &&
                letters.commit_removal("c", "3"));
    // The 50 coins went out under "2". Once that is forgotten they don't come back, which is why
    // the balance stays 0.
    letters.forget_sent_gift("2");
    player.bag.add_item("coffee", 3);
    letters.return_all_sent_gifts();
    EXPECT_TRUE(player.cooler.contains_catch_id(carp));
    EXPECT_EQ(player.wallet.get_balance(), 0);
    // Six were left and three were added, so there is room for one. The four that come back are
    // not split but wait.
    EXPECT_EQ(player.bag.get_quantity("coffee"), 9);
    player.bag.remove_item("coffee", 2);
    EXPECT_EQ(player.bag.get_quantity("coffee"), 7);
    player.bag.remove_item("coffee");
    // Going from 9 to 7 leaves room for three, which isn't enough. At 6 all four fit and return by
    // themselves, making 10.
    EXPECT_EQ(player.bag.get_quantity("coffee"), 10);
    EXPECT_TRUE(letters.get_sent_gifts().empty());
}

} // namespace
