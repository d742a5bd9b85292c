/*
 * Plays whole games on temporary folders and checks what the save manager leaves on the disk. A
 * test usually changes a game's state, has it saved, and then reads the raw file, inspects it, or
 * starts a second game on the same folder. Disk trouble comes in through the files().fails
 * callback, which is asked at a step of a file operation and makes that step fail by returning
 * true. SlowGame uses it to hold a write back, so that tests can act between its beginning and its
 * end. Closing a game may save as well, which is why several tests end one inside a block or by
 * reset() before they look at the file.
 */
#include "game/save/PlayerSaveManager.h"

#include <atomic>
#include <pthread.h>

#include "engine/core/Json.h"
#include "game/save/PortableDataMigration.h"
#include "game/save/SaveVersion.h"
#include "tests/save/SavedGame.h"
#include "tests/save/SpoiledValue.h"
#include "tests/system/FailingSteps.h"

namespace {

using Inspection = PlayerSaveInspection;

// The fraction has seventeen significant digits, the most that a double needs to come back from
// text unchanged.
FishInventory::Catch caught(std::string_view species, int quality = FishQuality::BORING) {
    return make_catch(fish_catalog()->get_fish_by_id(species), 2.3456789012345678, quality);
}

// A player who has something of everything.
void live_a_little(SavedGame& game) {
    // An ASSERT in a helper leaves only the helper, so if this fails the test that called it goes
    // on with a game that has nothing in it.
    ASSERT_TRUE(game.saves.initialize_new_game());
    game.play();
    // Odd numbers give bass and even ones carp, while the quality runs through 0 to 4. After ten
    // rounds each of the two species has had each of the five qualities; rounds 10 and 11 repeat
    // carp 0 and bass 1. Tests rely on the result: twelve catches of two species.
    for (int i = 0; i < 12; ++i) {
        const auto fish_catch = caught(i % 2 ? "bass" : "carp", i % 5);
        game.cooler.add_catch(fish_catch);
        game.log.mark_quality_discovered(fish_catch->fish_id, fish_catch->quality);
        game.catch_received.emit(fish_catch);
    }
    const auto fish = game.cooler.get_all_catches();
    game.cooler.set_catch_favorited(fish[3]->catch_id, true);
    // This is the highest balance that can still be saved. Tests that want to save after a credit
    // must first restore a smaller one.
    game.wallet.restore_balance(PlayerWallet::MAX_SAFE_BALANCE);
    game.bag.add_item("shrimp", 3);
    game.bag.add_item("art_kit");
    game.hotbar.assign_item(4, "art_kit");
    game.hotbar.assign_fish(8, fish[5]->catch_id);
    game.hotbar.select_slot(4);
    game.rod.restore_levels(2, 1);
    game.cooler_size.restore_level(1);
    // 4097 is 4096 + 1, so bits 0 and 12 are set: one at the very bottom of the mask and one well
    // above its first byte.
    game.art.restore_mask(4097);
    game.experience.restore_total_experience(123456);
    game.time.advance_time(200.7);
    // Is a name missing here? Then he needs some of that above, and progress() must tell of it.
    [[maybe_unused]] const auto& [catches, next_sequence, ids, masks, balance, items, baits, gifts, slots,
                                  fish_slots, slot, reel, barrier, cooler, art, experience] =
        OwnedState::of(game.owned);
}

// Lists everything that lies beside the save, so that a forgotten temporary file or a save that
// was set aside shows up as a second name.
std::vector<std::string> folder_of(SavedGame& game) {
    return game.files().list(Files::Path(game.path).parent_path());
}

TEST(PlayerSaveManager, BringsEverythingBackAtTheNextStart) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    ASSERT_TRUE(game.saves.save_now());
    EXPECT_EQ(folder_of(game), std::vector<std::string>{"player_save.json"});

    SavedGame next(folder);
    const Inspection inspection = next.saves.inspect_save();
    EXPECT_TRUE(inspection.can_continue() && inspection.can_delete() && inspection.detected_version == 7 &&
                inspection.catch_count == 12 && inspection.discovered_species_count == 2 &&
                inspection.wallet_balance == PlayerWallet::MAX_SAFE_BALANCE &&
                inspection.message == "save ready.");
    EXPECT_TRUE(next.saves.load_player_data());
    // The two games are compared as text with sorted keys, so that a different order of insertion
    // does not count as a difference.
    EXPECT_EQ(Json::write(next.progress(), Json::Keys::SORTED),
              Json::write(game.progress(), Json::Keys::SORTED));
    next.host(); // the island goes on where it stood
    EXPECT_EQ(next.time.get_time_hours(), game.time.get_time_hours());

    // One coin more than a save can hold is not written, and the old save stays.
    const std::string before = game.read(game.path);
    // The wallet stands at the maximum since live_a_little(), so this coin takes it beyond. The
    // refusal must come before the file is touched, which the comparison of the bytes shows.
    game.wallet.credit(1);
    EXPECT_FALSE(game.saves.save_if_dirty());
    EXPECT_EQ(game.read(game.path), before);
}

TEST(PlayerSaveManager, WritesSoonAfterTheFirstOfSeveralChanges) {
    const TestFolder folder;
    SavedGame game(folder);
    const auto is_written = [&] { return game.files().exists(game.path); };
    EXPECT_TRUE(game.saves.load_player_data() && game.saves.initialize_new_game());
    // Autosave is still off, so this coin is not written and save_if_dirty() has nothing to do. It
    // stays in the wallet all the same and is one of the three coins in the first save below.
    game.wallet.credit(1);
    game.run(1);
    EXPECT_TRUE(game.saves.save_if_dirty()); // nothing counts outside the game
    EXPECT_FALSE(is_written() || game.saves.save_now());

    // Switching autosave on is no change by itself: a whole second passes without a file.
    game.saves.set_autosave_enabled(true);
    game.run(1);
    EXPECT_FALSE(is_written());
    // The wait counts from the first change. After 0.3 + 0.15 = 0.45 nothing is written, after
    // 0.55 it is. If the second coin started the wait anew, only 0.25 would have passed by then
    // and the file would still be missing.
    game.wallet.credit(1);
    game.run(0.3);
    game.wallet.credit(1);
    game.run(0.15);
    EXPECT_FALSE(is_written());
    game.run(0.1);
    ASSERT_TRUE(is_written());
    EXPECT_EQ(game.saves.inspect_save().wallet_balance, 3);

    const std::string before = game.read(game.path);
    // The time of day alone does not cause an autosave, or the game would write without end. A
    // save that is asked for takes it along.
    game.time.restore_persistent_time_hours(9);
    game.run(1);
    EXPECT_EQ(game.read(game.path), before);
    EXPECT_TRUE(game.saves.save_now());
    EXPECT_NE(game.read(game.path), before);

    // With autosave off, neither time nor save_if_dirty() brings this coin to the disk, yet
    // inspect_save() must count it: 3 + 1 = 4.
    game.wallet.credit(1);
    game.saves.set_autosave_enabled(false); // the server was lost
    game.run(1);
    EXPECT_FALSE(game.saves.save_if_dirty());
    EXPECT_EQ(game.saves.inspect_save().wallet_balance, 4); // who is asked to go on with it sees all of it
}

// The fields are atomic because a write may run on another thread while the test changes them.
// They sit in a base of their own, listed before SavedGame, so that they are built before it and
// destroyed after it. SavedGame can thus still save in its destructor, through a callback that
// reads them.
struct SlowDisk {
    std::atomic<int> wait_ms = 0; // before it takes anything
    std::atomic<bool> fails_next = false;
};

// A game that people see, so that it must never stand still.
struct SlowGame : SlowDisk, SavedGame {
    explicit SlowGame(const TestFolder& folder) : SavedGame(folder, folder, Vec2i(64, 36)) {
        saves.set_autosave_enabled(true);
        // Only SYNC is slowed down or made to fail; the other steps go through at once. The
        // failure is looked up after the wait, so a test can still ask for it while the write
        // hangs.
        files().fails = [this](Files::Step step, const Files::Path&) {
            if (step != Files::Step::SYNC) return false;
            // Counts down one millisecond at a time, so a test that sets wait_ms to 0 lets a
            // hanging write go on at once. Should that happen just before the decrement, the
            // result is -1, which ends the loop too. The wait is used up afterwards, and a later
            // write is fast unless it is set again.
            for (; wait_ms > 0; --wait_ms) ::usleep(1000);
            // The exchange clears the wish as it reads it, so that one write fails and the next
            // attempt can succeed.
            return fails_next.exchange(false);
        };
    }
    // And goes on until that is saved without anybody asking for it, or at least begun.
    void earn(int64_t coins) {
        // 0.6 is just longer than the wait before an autosave, which lies between 0.45 and 0.55 as
        // the test above shows.
        wallet.credit(coins);
        run(0.6);
    }
    // Reads the file itself through a fresh Files without the callback. Asking inspect_save()
    // instead would make the manager wait for its disk and so change what is being tested. A
    // missing file, broken text or a missing balance all count as 0.
    int64_t saved_coins() {
        const Value save = Json::parse(Files().read(path).value_or("0")).value_or(nullptr);
        return save["wallet"]["balance"].to_integer().value_or(0);
    }
    // Gives the disk at least five seconds of real time and keeps the game stepping meanwhile,
    // since it learns of a finished write only as it goes on. The condition is asked once more at
    // the end, so that the last step counts too.
    bool run_until(const std::function<bool()>& condition) {
        for (int patience = 5000; patience > 0 && !condition(); --patience) {
            step();
            ::usleep(1000);
        }
        return condition();
    }
};

TEST(PlayerSaveManager, LetsThePlayerGoOnWhileASlowDiskWrites) {
    const TestFolder folder;
    SlowGame game(folder);
    // The first write hangs with one coin in it while two more are earned. Neither earning,
    // begin_saving() nor a step may wait for it, so the disk still shows 0. Once it is released, a
    // second write has to follow, as the first one can only bring 1 and not 3.
    game.wait_ms = 3000;
    game.earn(1);
    game.earn(2); // comes after it
    game.saves.begin_saving();
    game.step();
    EXPECT_EQ(game.saved_coins(), 0);
    game.wait_ms = 0;
    EXPECT_TRUE(game.run_until([&] { return game.saved_coins() == 3; }));

    // After a failure the game warns and does not try again on its own: two seconds later the disk
    // still has 3. The next change carries everything that is outstanding, 3 + 4 + 8 = 15.
    game.fails_next = true;
    game.earn(4);
    EXPECT_TRUE(
        game.run_until([&] { return game.instance.log().has(LogLevel::WARNING, "Unable to safely"); }));
    game.run(2);
    EXPECT_EQ(game.saved_coins(), 3);
    game.earn(8); // the next change tries again
    EXPECT_TRUE(game.run_until([&] { return game.saved_coins() == 15; }));

    // What is taken back just when it has come to the disk is a change like any other.
    game.wait_ms = 30;
    // The write of 16 coins ends during the sleep, but the game has not stepped and does not know
    // it yet. The debit leads back to 15, the last state it knows to be saved. If it concluded
    // from this that nothing had changed, the disk would keep 16.
    game.earn(1);
    ::usleep(100000);
    game.wallet.debit(1);
    game.saves.begin_saving();
    EXPECT_TRUE(game.saves.save_if_dirty());
    EXPECT_EQ(game.saved_coins(), 15);

    // A machine that has no thread to spare makes him wait.
    pthread_attr_t usual, impossible;
    ::pthread_getattr_default_np(&usual);
    ::pthread_attr_init(&impossible);
    ::pthread_attr_setstacksize(&impossible, size_t(1) << 46);
    ::pthread_setattr_default_np(&impossible);
    // New threads now ask for a stack of 2^46 bytes, which cannot be had, so the write must run on
    // the calling thread. That is why 15 + 32 = 47 is on the disk right after earn(), without
    // run_until(). The usual attributes are put back before the check so that later threads can
    // start.
    game.earn(32);
    ::pthread_setattr_default_np(&usual);
    EXPECT_EQ(game.saved_coins(), 47);

    // Another program changes the file behind the game's back. The next write must notice that
    // this is not what it last left there, report a conflict and keep its hands off.
    Files().write(game.path, "changed elsewhere");
    game.earn(16);
    EXPECT_TRUE(game.run_until([&] { return !game.conflicts.empty(); }));
    EXPECT_EQ(game.read(game.path), "changed elsewhere");
}

// Whatever comes next finds the save as if it had been written at once, or could not be.
TEST(PlayerSaveManager, WaitsForItsDiskWhenSomebodyMustKnow) {
    // The game lives outside the loop and the lambdas hold it by reference, so they act on
    // whichever one the present round has made.
    std::unique_ptr<SlowGame> game;
    int64_t saved = 0;
    // An impossible trade credits the ten coins first and then returns false, so the manager has
    // to take back a change that was already made. finished may come much later than commit()
    // returns, hence the waiting.
    const auto trade = [&](bool is_possible) {
        std::optional<bool> is_saved;
        game->saves.commit({.make = [&] { return game->wallet.credit(10) && is_possible; },
                            .finished = [&](bool saved) { is_saved = saved; }});
        EXPECT_TRUE(game->run_until([&] { return is_saved.has_value(); }));
        return *is_saved;
    };
    // A map goes through its cases in the order of their names, not as they are written here. That
    // does no harm, since a round begins with a folder and a game of its own.
    for (const auto& [what, next] : std::map<std::string, std::function<void()>>{
             {"a trade",
              [&] {
                  EXPECT_TRUE(trade(true));
                  // 1 saved coin, 1 still on its way and 10 from the trade. The sum is the same
                  // when the write before it was lost, because the trade's own write carries that
                  // coin too.
                  EXPECT_EQ(game->saved_coins(), 12);
              }},
             {"a trade that fails",
              [&] {
                  EXPECT_FALSE(trade(false));
                  // Only the trade is undone. The coin that was earned before it must still reach
                  // the disk, even if its first write failed.
                  EXPECT_TRUE(game->run_until([&] { return game->saved_coins() == 2; }));
              }},
             {"a look at it", [&] { EXPECT_EQ(game->saves.inspect_save().wallet_balance, saved); }},
             {"loading",
              [&] {
                  EXPECT_TRUE(game->saves.load_player_data());
                  EXPECT_EQ(game->wallet.get_balance(), saved);
              }},
             {"a new game",
              [&] {
                  // The write that was under way when the save was deleted must not bring the file
                  // back afterwards.
                  EXPECT_TRUE(game->saves.delete_progression_save() && game->saves.initialize_new_game());
                  game->run(1);
                  EXPECT_FALSE(game->files().exists(game->path));
              }},
             {"the end of the game", [] {}},
         }) {
        for (const bool is_lost : {false, true}) {
            SCOPED_TRACE(what + (is_lost ? ", when it could not be" : ""));
            const TestFolder folder;
            game = std::make_unique<SlowGame>(folder);
            game->wallet.credit(1);
            ASSERT_TRUE(game->saves.save_now());
            // One coin is safely on the disk. The write of the second takes 50 ms and may fail,
            // and next() runs while that is still open. So the disk ends up with 2 coins, or with
            // 1 if the write is lost.
            game->wait_ms = 50;
            game->fails_next = is_lost;
            game->earn(1);
            saved = is_lost ? 1 : 2;
            next();
            EXPECT_TRUE(game->conflicts.empty());
            // Taken before reset(), because ending the game is a save of its own: a coin whose
            // write was lost gets its second chance there, and the file must match what the wallet
            // held last.
            const int64_t coins = game->wallet.get_balance();
            game.reset();
            EXPECT_EQ(SavedGame(folder).saves.inspect_save().wallet_balance, coins);
        }
    }
}

// He gives a fish for two others, and the disk can't take it in the end. Meanwhile he has caught one of them
// himself with his last shrimp, put it on his hotbar and asked for more.
TEST(PlayerSaveManager, TakesBackOnlyWhatCouldNotBeSaved) {
    for (const bool is_ending : {false, true}) {
        const TestFolder folder;
        // An optional lets the game end and be built anew in the same place, while the lambdas
        // that refer to it remain usable.
        std::optional<SlowGame> game(folder);
        // Does by hand what a catch does in play, and gives back the id by which the fish can be
        // found again.
        const auto take_fish = [&](const char* species) {
            const auto fish = caught(species);
            game->cooler.add_catch(fish);
            game->log.mark_quality_discovered(species, fish->quality);
            return fish->catch_id;
        };
        const std::string sold = take_fish("bluegill");
        game->bag.add_item("shrimp", 1);
        game->hotbar.assign_fish(3, sold);
        // This is the state to fall back to: one bluegill on slot 3, one shrimp and no coins.
        ASSERT_TRUE(game->saves.save_now());
        std::vector<std::string> told;
        const auto trade = [&](const std::string& name, std::function<bool()> make) {
            game->saves.commit({.make = std::move(make), .finished = [&told, name](bool is_saved) {
                                    told.push_back(name + (is_saved ? " saved" : " failed"));
                                }});
        };
        // The write of the swap hangs long enough for everything below to happen, and then fails.
        game->wait_ms = 5000;
        game->fails_next = true;
        trade("swap", [&] {
            for (const char* species : {"carp", "bass"}) take_fish(species);
            return game->wallet.credit(10) && !game->cooler.remove_catches_by_ids({sold}).empty();
        });
        // This trade depends on the first: its ten coins come from the swap. When the swap is
        // taken back the wallet holds 0, the debit is refused and the coffee fails with it. The
        // present needs nothing from either and must go through.
        trade("coffee", [&] { return game->wallet.debit(10) && game->bag.add_item("coffee"); });
        trade("present", [&] { return game->bag.add_item("snack"); });
        game->run(0.1);
        // The later trades have to wait for their turn. Their make has not run, so there is no
        // coffee yet although the wallet could pay for it.
        EXPECT_TRUE(told.empty() && !game->bag.owns_item("coffee"));
        // He now has a bass from the swap and one of his own. Only the first may go, and the log
        // must keep the species because of the second, while carp has to vanish from it.
        const std::string own = take_fish("bass");
        game->hotbar.assign_fish(7, own);
        game->bag.remove_item("shrimp");
        game->experience.award_experience(7);
        game->hotbar.select_slot(5);

        // Now the disk answers. In one round the game is ended at that moment and the checks look
        // at what a new start loads; in the other it simply plays on. Both must come to the same
        // result.
        game->wait_ms = 0;
        if (is_ending)
            game.reset(), game.emplace(folder), game->saves.load_player_data();
        else
            EXPECT_TRUE(game->run_until([&] { return told.size() == 3; }));
        EXPECT_EQ(told, (std::vector<std::string>{"swap failed", "coffee failed", "present saved"}));
        EXPECT_EQ(game->cooler.get_all_catches().size(), 2u);
        EXPECT_TRUE(game->cooler.contains_catch_id(own));
        EXPECT_EQ(game->log.get_discovered_ids(), (std::vector<std::string>{"bass", "bluegill"}));
        EXPECT_EQ(game->log.get_discovered_quality_masks().size(), 2u);
        // Giving the bluegill away and taking that back must also return it to its slot, without
        // touching the slots that he changed since.
        EXPECT_EQ(game->hotbar.get_fish_catch_id(3), sold);
        EXPECT_EQ(game->hotbar.get_fish_catch_id(7), own);
        EXPECT_EQ(game->hotbar.get_selected_slot(), 5);
        EXPECT_EQ(game->wallet.get_balance(), 0);
        EXPECT_EQ(game->experience.get_total_experience(), 7);
        // The old save still has the shrimp, so going back to it as a whole would wrongly return
        // the one he used.
        EXPECT_TRUE(!game->bag.owns_item("shrimp") && game->bag.owns_item("snack"));
        EXPECT_GT(game->cooler.get_next_catch_sequence(), 2);
    }
}

TEST(PlayerSaveManager, TakesAlongToAnotherFolderWhatIsStillBeingWritten) {
    const TestFolder folder;
    {
        SlowGame game(folder);
        ASSERT_TRUE(game.saves.save_now());
        const Files::Path old = Files::Path(game.path).parent_path();
        // Takes the place of SlowGame's own callback, so wait_ms and fails_next do nothing here.
        // Writes in the old folder take 300 ms, those in the new one are quick.
        game.files().fails = [old](Files::Step step, const Files::Path& file) {
            if (step == Files::Step::SYNC && file.parent_path() == old) ::usleep(300000);
            return false;
        };
        // One write is under way and two trades stand in line when the move begins. They must all
        // arrive: 1 + 4 + 8, and one more coin after the move, make 14. A new start from the first
        // folder has to find them.
        game.earn(1);
        for (const int64_t coins : {4, 8})
            game.saves.commit({.make = [&game, coins] { return game.wallet.credit(coins); }});
        EXPECT_TRUE(PortableDataMigration::migrate_active_to(game.data_root, folder / "other").ok);
        game.wallet.credit(1);
        EXPECT_TRUE(game.saves.save_if_dirty());
        EXPECT_TRUE(game.conflicts.empty());
    }
    EXPECT_EQ(SavedGame(folder).saves.inspect_save().wallet_balance, 14);
}

// Whoever hears that his sale counts leaves the game at once.
TEST(PlayerSaveManager, LeavesNothingUndecidedWhoeverAsks) {
    const TestFolder folder;
    SlowGame game(folder);
    std::string told;
    game.wait_ms = 50;
    game.saves.commit({.make = [&] { return game.wallet.credit(10); },
                       .finished =
                           [&](bool) {
                               // finish_changes() is called from within a finished callback, while
                               // the second trade still waits. It must decide that trade before it
                               // returns, so "bought, " is told before "left".
                               game.saves.finish_changes();
                               told += "left";
                           }});
    // A save in the middle of a change would write half of it, so save_now() must refuse here. The
    // debit then works because the first trade's coins are there: 10 - 4 = 6.
    game.saves.commit({.make = [&] { return !game.saves.save_now() && game.wallet.debit(4); },
                       .finished = [&](bool is_saved) { told += is_saved ? "bought, " : "failed, "; }});
    EXPECT_TRUE(game.run_until([&] { return told.ends_with("left"); }));
    EXPECT_EQ(told, "bought, left");
    EXPECT_EQ(game.saved_coins(), 6);
}

TEST(PlayerSaveManager, SavesWhenTheWindowIsClosed) {
    const TestFolder folder;
    {
        SavedGame game(folder);
        game.saves.set_autosave_enabled(true);
        // Nothing runs after this credit, so the autosave never gets its turn and only the end of
        // the game can write the coins.
        game.wallet.credit(5);
    }
    EXPECT_EQ(SavedGame(folder).saves.inspect_save().wallet_balance, 5);
}

TEST(PlayerSaveManager, WritesWhatAFullDiskDidNotTakeBeforeItLoadsAgain) {
    const TestFolder folder;
    SavedGame game(folder);
    game.saves.set_autosave_enabled(true);
    game.wallet.credit(5);
    ASSERT_TRUE(game.saves.save_if_dirty());
    game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::WRITE; };
    game.wallet.credit(2);
    EXPECT_FALSE(game.saves.save_if_dirty());
    // The two coins are in memory only, and autosave no longer cares for them. Loading must write
    // them before it reads, or it would return to 5.
    game.saves.set_autosave_enabled(false); // the connection was lost
    game.files().fails = nullptr;
    EXPECT_TRUE(game.saves.load_player_data());
    EXPECT_EQ(game.wallet.get_balance(), 7);
}

// A disk that fails or a program that dies at any step leaves the old state or the new one, whole.
TEST(PlayerSaveManager, NeverLosesWhatWasSaved) {
    const TestFolder folder;
    // The last balance found on the disk. Each attempt saves one coin more, so a single number
    // tells whether the old state or the new one was loaded.
    int64_t balance = 100;
    const auto save = [&](SavedGame& game) {
        game.wallet.restore_balance(balance + 1);
        return game.saves.save_if_dirty();
    };
    const auto load = [&](SavedGame& game) {
        ASSERT_TRUE(game.saves.load_player_data());
        game.saves.set_autosave_enabled(true);
    };
    {
        SavedGame first(folder);
        live_a_little(first);
        first.wallet.restore_balance(balance);
        ASSERT_TRUE(first.saves.save_now());
    }
    // Starts a second game as after a crash. If the save reported success, only the new balance
    // will do; otherwise either will, but never anything between. What was found becomes the
    // starting point of the next attempt.
    const auto expect_whole = [&](bool must_be_new, int step) {
        SavedGame next(folder);
        ASSERT_TRUE(next.saves.load_player_data());
        const int64_t found = next.wallet.get_balance();
        EXPECT_TRUE(found == balance + 1 || (found == balance && !must_be_new)) << "step " << step;
        EXPECT_EQ(next.cooler.get_all_catches().size(), 12u) << "step " << step;
        EXPECT_EQ(folder_of(next), std::vector<std::string>{"player_save.json"}) << "step " << step;
        balance = found;
    };

    std::unique_ptr<SavedGame> game;
    bool is_saved = false;
    const auto prepare = [&] {
        game = std::make_unique<SavedGame>(folder);
        load(*game);
    };
    Files failing; // hands its failures on to the game of the moment
    const auto work = [&] {
        game->files().fails = failing.fails;
        is_saved = save(*game);
        game->files().fails = nullptr;
    };
    // prepare() replaces the old game, and its end would save again and spoil the state just
    // checked. With every step failing it can't write any more.
    const auto end_without_saving = [&] { game->files().fails = [](auto&&...) { return true; }; };
    const int steps = fail_each_step(failing, prepare, work, [&](int step) {
        expect_whole(is_saved, step);
        end_without_saving();
    });
    // Guards against a callback that is hardly asked, in which case the checks above would prove
    // little.
    EXPECT_GE(steps, 8);
    // A program that was ended can't say whether it had saved, so both balances are allowed. It
    // must pass through as many steps as the failing one did.
    EXPECT_EQ(end_at_each_step(failing, prepare, work,
                               [&](int step) {
                                   expect_whole(false, step);
                                   end_without_saving();
                               }),
              steps);
}

// Somebody ends the program at any moment, again and again, while it saves one coin after the other.
TEST(PlayerSaveManager, SurvivesBeingKilledAtAnyMoment) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    // Coins and experience start equal and rise together before each save. A file that mixed two
    // states would show them apart.
    game.wallet.restore_balance(0);
    game.experience.restore_total_experience(0);
    ASSERT_TRUE(game.saves.save_now());
    for (int i = 0; i < 200; ++i) {
        ASSERT_TRUE(kill_at_any_moment(game.instance.random(), [&] {
            game.wallet.credit(1);
            game.experience.award_experience(1);
            game.saves.save_if_dirty();
        }));
        // The coins were earned in the process that was killed, so this wallet still has its old
        // balance until it loads. Finding more than that shows that at least one save was complete
        // before the end came.
        const int64_t before = game.wallet.get_balance();
        ASSERT_TRUE(game.saves.load_player_data()) << "kill " << i;
        ASSERT_GT(game.wallet.get_balance(), before) << "kill " << i;
        ASSERT_EQ(game.experience.get_total_experience(), game.wallet.get_balance()) << "kill " << i;
        ASSERT_EQ(folder_of(game), std::vector<std::string>{"player_save.json"}) << "kill " << i;
    }
}

TEST(PlayerSaveManager, NeverWritesOverWhatItCannotUse) {
    const TestFolder good_folder;
    SavedGame played(good_folder);
    live_a_little(played);
    ASSERT_TRUE(played.saves.save_now());
    const std::string good = played.read(played.path);
    Dictionary newer = *Json::parse_dictionary(good), old = newer;
    // One above the version that this game writes. The other copy keeps the right number, but as
    // text, which must not pass for a version.
    newer.set("save_version", 8);
    old.set("save_version", "7");

    struct Case {
        const char* what;
        std::string file;
        Inspection::Status status;
        const char* message;
    };
    const char *corrupt = "the save is corrupt and was preserved.",
               *unsupported = "the save version is unsupported.";
    // What becomes of the file depends on the status. A malformed one is set aside and makes room
    // for a new save, whereas one that is too new or can't be read stays where it is and blocks
    // saving.
    for (const Case& c : {
             Case{"cut off", good.substr(0, good.size() / 2), Inspection::MALFORMED, corrupt},
             Case{"doubled", good + good, Inspection::MALFORMED, corrupt},
             Case{"very deep", std::string(100000, '['), Inspection::MALFORMED, corrupt},
             Case{"bytes", std::string("\0\xff{", 3), Inspection::MALFORMED, corrupt},
             Case{"nothing", "", Inspection::MALFORMED, corrupt},
             Case{"too long", std::string(Files::MOST_BYTES + 1, ' '), Inspection::IO_ERROR,
                  "the save could not be read."},
             Case{"no version", "{}", Inspection::MALFORMED, unsupported},
             Case{"a version in words", Json::write(old), Inspection::MALFORMED, unsupported},
             Case{"a huge version", R"({"save_version": 1e300})", Inspection::MALFORMED, unsupported},
             Case{"an empty old save", R"({"save_version": 4})", Inspection::MALFORMED, unsupported},
             Case{"nothing in it", R"({"save_version": 7})", Inspection::MALFORMED,
                  "the save is structurally invalid and was preserved."},
             Case{"a newer game's", Json::write(newer), Inspection::UNSUPPORTED_VERSION,
                  "this save belongs to a newer game version."},
         }) {
        const TestFolder folder;
        SavedGame game(folder);
        live_a_little(game);
        game.files().write(game.path, c.file);
        const Inspection inspection = game.saves.inspect_save();
        EXPECT_EQ(inspection.status, c.status) << c.what;
        EXPECT_EQ(inspection.message, c.message) << c.what;
        // Inspecting must leave the file as it was. The one that is too long can't be read here
        // either, hence "(none)".
        EXPECT_EQ(game.read(game.path), c.status == Inspection::IO_ERROR ? "(none)" : c.file) << c.what;

        EXPECT_FALSE(game.saves.load_player_data()) << c.what;
        // The game had catches and coins before. A failed load must leave a fresh game with the
        // first rod in its slot, not the old progress.
        EXPECT_EQ(game.cooler.get_all_catches().size() + size_t(game.wallet.get_balance()), 0u) << c.what;
        EXPECT_EQ(game.hotbar.get_item_id(0), "basic_fishing_rod") << c.what;
        const bool is_left = c.status == Inspection::UNSUPPORTED_VERSION || c.status == Inspection::IO_ERROR;
        EXPECT_EQ(game.saves.save_now(), !is_left) << c.what;
        EXPECT_TRUE(game.conflicts.empty()) << c.what;
        // Its bytes are still there, beside the new save or in its place.
        const std::vector<std::string> names = folder_of(game);
        EXPECT_EQ(names.size(), is_left ? 1u : 2u) << c.what;
        // Of two names, the last is the one that was set aside. Only its size is compared, as that
        // also works for the file that is too long to read.
        const Files::Path kept = Files::Path(game.path).parent_path() / names.back();
        EXPECT_EQ(std::filesystem::file_size(kept), c.file.size()) << c.what;
    }
}

// Whatever is wrong in a save, the game takes it over or sets it aside, and can save again.
TEST(PlayerSaveManager, GoesOnWithASpoiledSave) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    ASSERT_TRUE(game.saves.save_now());
    const Value good = *Json::parse(game.read(game.path));
    Random random;
    int taken = 0;
    constexpr int ATTEMPTS = 300;
    for (int i = 0; i < ATTEMPTS; ++i) {
        const Value save = spoil(spoil(good, random), random);
        // Such a file would neither be loaded nor set aside, so the checks below do not fit it.
        if (save["save_version"].to_integer() > SAVE_VERSION) continue; // stays as it is for a newer game
        const std::string spoiled = Json::write(save);
        ASSERT_TRUE(game.files().write(game.path, spoiled));
        const bool is_loaded = game.saves.load_player_data();
        taken += is_loaded;
        // A save that was refused must be out of the way, and one that was accepted must stay in
        // place.
        EXPECT_EQ(game.files().exists(game.path), is_loaded) << spoiled;
        ASSERT_TRUE(game.saves.save_now()) << spoiled;
        // Whatever was accepted or begun anew must come back unchanged after another save and
        // load. Otherwise the repair of a spoiled value would alter it a little more at every
        // start.
        const Dictionary progress = game.progress();
        ASSERT_TRUE(game.saves.load_player_data()) << spoiled;
        EXPECT_EQ(Json::write(game.progress()), Json::write(progress)) << spoiled;
    }
    // If hardly any spoiled save were taken, or every one, the loop would have tested only one of
    // the two ways.
    EXPECT_GT(taken, ATTEMPTS / 10);
    EXPECT_LT(taken, ATTEMPTS);
    EXPECT_EQ(game.instance.log().count(LogLevel::ERROR), 0u);
}

// A device that has not been updated yet opens the save of one that was.
TEST(PlayerSaveManager, KeepsWhatOnlyANewerGameKnows) {
    const TestFolder folder;
    SavedGame older(folder);
    live_a_little(older);
    older.wallet.restore_balance(7);
    ASSERT_TRUE(older.saves.save_now());
    Value save = *Json::parse(older.read(older.path));
    // Looks into save by reference, so after save is read again below the same call searches the
    // new file. The part and the list must exist, as nothing is checked on the way.
    const auto list = [&](const char* part, const char* name) {
        return save.to_dictionary()->find(part)->to_dictionary()->find(name)->to_list();
    };
    Value kraken = list("inventory", "catches")->front();
    for (const auto& [key, value] : Dictionary{{"fish_id", "kraken"}, {"catch_id", "kraken:1"}})
        kraken.to_dictionary()->set(key, value);
    // The twelve known fish come before it, so it takes 13 and the counter moves on to 14.
    kraken.to_dictionary()->set("catch_sequence", 13);
    save.to_dictionary()->find("inventory")->to_dictionary()->set("next_catch_sequence", 14);
    const Value tent = Dictionary{{"item_id", "tent"}, {"quantity", 2}};
    list("inventory", "catches")->push_back(kraken);
    list("bag", "items")->push_back(tent);
    list("bag", "unlocked_bait_ids")->push_back("glow_worm");
    const Value sent = Dictionary{{"transfer_id", "kraken's"},
                                  {"attachment", to_value(LetterGift::caught("kraken:2", {}))},
                                  {"catch", kraken}};
    save.to_dictionary()->set("sent_gifts", List{sent});
    ASSERT_TRUE(older.files().write(older.path, Json::write(save)));

    // Twice, because what is unknown must survive being loaded and written again, not just the
    // first time. It is not among the catches in play: they number 12 on the first day and 13 on
    // the second. In the file it must be found exactly once, neither lost nor doubled.
    for (int day = 0; day < 2; ++day) {
        SavedGame game(folder);
        ASSERT_TRUE(game.saves.load_player_data());
        game.play();
        EXPECT_EQ(game.cooler.get_all_catches().size(), 12u + size_t(day));
        // The new bass must not get the number of the kraken, which the game does not show but
        // still has to reckon with.
        game.cooler.add_catch(caught("bass"));
        ASSERT_TRUE(game.saves.save_if_dirty());
        save = *Json::parse(game.read(game.path));
        EXPECT_EQ(std::ranges::count(*list("inventory", "catches"), kraken), 1);
        EXPECT_EQ(std::ranges::count(*list("bag", "items"), tent), 1);
        EXPECT_EQ(save["sent_gifts"], Value(List{sent}));
        EXPECT_EQ(std::ranges::count(*list("bag", "unlocked_bait_ids"), Value("glow_worm")), 1);
        for (const Value& fish : *list("inventory", "catches"))
            EXPECT_TRUE(fish == kraken || fish["catch_sequence"] != kraken["catch_sequence"]);
    }
    SavedGame game(folder);
    ASSERT_TRUE(game.saves.load_player_data());
    // What was kept for a newer game belongs to the old progress and must not slip into a new one.
    ASSERT_TRUE(game.saves.delete_progression_save() && game.saves.initialize_new_game());
    game.play();
    ASSERT_TRUE(game.saves.save_now());
    EXPECT_EQ(game.read(game.path).find("kraken"), std::string::npos);
}

// Somebody has written it into the file by hand.
TEST(PlayerSaveManager, KeepsALetterThatHoldsMoreThanAWalletCanTakeBack) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    game.wallet.restore_balance(7);
    ASSERT_TRUE(game.saves.save_now());
    Dictionary save = *Json::parse_dictionary(game.read(game.path));
    const auto letter = [](int64_t coins) {
        return Dictionary{{"transfer_id", format("%d", coins)},
                          {"attachment", to_value(LetterGift::coins(coins))}};
    };
    // The big letter comes first and does not fit, since 7 coins are in the wallet already. It
    // must stay as it is and not stand in the way of the second: 7 + 3 = 10, and one letter is
    // left.
    save.set("sent_gifts", List{letter(PlayerWallet::MAX_SAFE_BALANCE), letter(3)});
    ASSERT_TRUE(game.files().write(game.path, Json::write(save)));
    ASSERT_TRUE(game.saves.load_player_data());
    EXPECT_EQ(game.wallet.get_balance(), 10);
    EXPECT_EQ(game.letters.get_sent_gifts().size(), 1u);
    EXPECT_TRUE(game.saves.save_now());
}

TEST(PlayerSaveManager, LeavesABrokenSaveAloneWhenItCannotBeMoved) {
    const TestFolder folder;
    SavedGame game(folder);
    game.saves.set_autosave_enabled(true);
    game.files().write(game.path, "{");
    // Without renaming, the broken file can't be set aside. It then has to block saving, even
    // after the disk works again, until the player deletes it.
    game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::RENAME; };
    EXPECT_FALSE(game.saves.load_player_data());
    game.files().fails = nullptr;
    EXPECT_FALSE(game.saves.save_now());
    EXPECT_EQ(game.read(game.path), "{");

    EXPECT_TRUE(game.saves.delete_progression_save() && game.saves.initialize_new_game());
    EXPECT_TRUE(game.saves.save_now());
}

TEST(PlayerSaveManager, KeepsEveryBrokenSaveOfOneSecond) {
    const TestFolder folder;
    SavedGame game(folder);
    // Loading moves each file away before the next is written. They follow so quickly that the
    // time alone would not tell their names apart, and all four must remain.
    for (const char* broken : {"{1", "{2", "{3", "{4"}) {
        game.files().write(game.path, broken);
        EXPECT_FALSE(game.saves.load_player_data());
    }
    EXPECT_EQ(folder_of(game).size(), 4u);
}

// A busy or sleeping disk is no reason to begin anew.
TEST(PlayerSaveManager, LeavesASaveAloneThatCannotBeReadJustNow) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    game.wallet.restore_balance(7);
    ASSERT_TRUE(game.saves.save_now());
    const std::string good = game.read(game.path);
    // Only reading the save itself fails, so everything else in the folder works and the file is
    // known to be there.
    game.files().fails = [&](Files::Step step, const Files::Path& path) {
        return step == Files::Step::READ && path == game.path;
    };
    EXPECT_EQ(game.saves.inspect_save().status, Inspection::IO_ERROR);
    EXPECT_FALSE(game.saves.load_player_data());
    EXPECT_FALSE(game.saves.initialize_new_game());
    game.wallet.credit(1);
    EXPECT_FALSE(game.saves.save_now());
    // A working disk is not enough. This game has never seen what the file holds, and saving its
    // single coin would replace twelve catches. Only a load that succeeds lifts the block.
    game.files().fails = nullptr;
    EXPECT_FALSE(game.saves.save_now());
    EXPECT_EQ(folder_of(game), std::vector<std::string>{"player_save.json"});
    EXPECT_EQ(game.read(game.path), good);

    EXPECT_TRUE(game.saves.load_player_data()); // the player tries again
    EXPECT_EQ(game.wallet.get_balance(), 7);
    game.wallet.credit(1);
    EXPECT_TRUE(game.saves.save_if_dirty());
}

TEST(PlayerSaveManager, SavesNoWeatherThatItWouldNotReadAgain) {
    const TestFolder folder;
    SavedGame game(folder);
    live_a_little(game);
    game.weather.set_persistence_tracking_enabled(true);
    // If this number were written in a form that reading refuses, the weather alone would cost the
    // player the whole save.
    game.weather.apply_authoritative_snapshot(WorldWeatherService::RAINY, 1e9);
    ASSERT_TRUE(game.saves.save_now());
    EXPECT_TRUE(SavedGame(folder).saves.inspect_save().can_continue());
}

TEST(PlayerSaveManager, WritesNothingWhenAStartChangesNothing) {
    const TestFolder folder;
    SavedGame first(folder);
    live_a_little(first);
    first.wallet.restore_balance(7);
    ASSERT_TRUE(first.saves.save_now());
    const std::string before = first.read(first.path);
    {
        SavedGame second(folder);
        EXPECT_TRUE(second.saves.load_player_data());
        // Playing, waiting, asking for a save and closing must all find nothing to write. Any
        // write would change the bytes and also bring the first game into conflict with a file it
        // does not know.
        second.play();
        second.run(2);
        EXPECT_TRUE(second.saves.save_if_dirty());
    }
    EXPECT_EQ(first.read(first.path), before);
    first.wallet.credit(1);
    EXPECT_TRUE(first.saves.save_if_dirty());
    EXPECT_TRUE(first.conflicts.empty());
}

TEST(PlayerSaveManager, TwoMachinesWithOneFolderOverwriteNothing) {
    const TestFolder folder;
    SavedGame first(folder), second(folder);
    // Both load before anybody writes, so both believe the folder to be empty. The first to save
    // is right; the second finds a file it has not read and must put its own state into a copy
    // beside it.
    for (SavedGame* game : {&first, &second}) {
        EXPECT_TRUE(game->saves.load_player_data());
        game->saves.set_autosave_enabled(true);
    }
    first.wallet.credit(10);
    ASSERT_TRUE(first.saves.save_if_dirty());
    second.wallet.credit(20);
    EXPECT_FALSE(second.saves.save_if_dirty());
    ASSERT_EQ(second.conflicts.size(), 1u);
    EXPECT_EQ((*Json::parse(second.read(second.conflicts[0])))["wallet"]["balance"], Value(20));
    EXPECT_EQ(first.saves.inspect_save().wallet_balance, 10);

    // One copy is enough for each time that they got into each other's way, and it holds all of it.
    const auto copies = [&] { return second.files().list(second.data_root.conflict_directory()).size(); };
    // The conflict goes on until the second game loads again. Its five further coins go into the
    // same copy, which then holds 20 + 5 = 25.
    for (int i = 0; i < 5; ++i) {
        second.wallet.credit(1);
        EXPECT_FALSE(second.saves.save_if_dirty());
    }
    EXPECT_EQ(copies(), 1u);
    EXPECT_EQ((*Json::parse(second.read(second.conflicts[0])))["wallet"]["balance"], Value(25));
    // Loading accepts what the other machine wrote and ends this conflict. The next one therefore
    // gets a copy of its own.
    EXPECT_TRUE(second.saves.load_player_data());
    first.wallet.credit(1);
    ASSERT_TRUE(first.saves.save_if_dirty());
    second.wallet.credit(1);
    EXPECT_FALSE(second.saves.save_if_dirty());
    EXPECT_EQ(copies(), 2u);

    // In turn it works, also after the save was removed on the other machine.
    EXPECT_TRUE(second.saves.load_player_data());
    second.wallet.credit(5);
    EXPECT_TRUE(second.saves.save_if_dirty());
    // The second game is not told of this. It must be able to begin anew and save although the
    // file it last wrote has gone.
    first.files().remove(first.path);
    EXPECT_TRUE(second.saves.initialize_new_game() && second.saves.save_now());
}

} // namespace
