/*
 * Follows the tidewire's jobs from progress through payment to the save, for a player at home and
 * for one visiting a host. Catches, sales and passing hours reach the service as signals, and a
 * finished job leaves a pending reward that pays when it is claimed. Progress and claims belong to
 * a plan id, which keeps the own board and a host's board apart. The tests need play() before
 * anything counts, and they use a second game on the same folder to see what reached the disk.
 */
#include "game/jobs/PlayerJobService.h"

#include "engine/core/Json.h"
#include "game/jobs/JobCatalog.h"
#include "tests/save/SavedGame.h"

namespace {

// A player at work on the tidewire's jobs.
struct JobGame : SavedGame {
    // Holds just the latest message, so it has to be read before the next one replaces it.
    std::string status;

    explicit JobGame(const TestFolder& folder, std::optional<Vec2i> window = {})
        : SavedGame(folder, folder, window) {
        jobs.status_changed.connect([this](const std::string& text) { status = text; });
    }
    void catch_fish(std::string_view species, int quality = FishQuality::BORING) {
        catch_received.emit(make_catch(fish_catalog()->get_fish_by_id(species), 1, quality));
    }
    // Reports a sale without holding one: no fish leaves the cooler and no money comes in. The
    // wallet therefore shows what the jobs have paid.
    void sell(size_t count, bool accepted = true) {
        sale_finished.emit({"sale:1", accepted, "", std::vector<std::string>(count, "fish"), 10});
    }
    // Looks through the daily jobs first and then the lifetime jobs. It returns a copy, which
    // doesn't follow later progress, and an empty row for an unknown id.
    PlayerJobService::ShownJob job(std::string_view id) const {
        for (const auto& shown : {jobs.get_daily_jobs(), jobs.get_lifetime_jobs()})
            for (const auto& row : shown)
                if (row.id == id) return row;
        return {};
    }
    void hours_pass(double hours) {
        // Goes in steps of half an hour, turned into the real seconds that the clock expects. 23.5
        // hours make 47 steps, and a rest shorter than half an hour counts as a full step.
        for (; hours > 0; hours -= 0.5) time.advance_time(0.5 / WorldTimeService::HOURS_PER_REAL_SECOND);
    }
    // Needs a game with a board, since the network data is empty before play().
    int64_t cycle() const { return *jobs.get_host_board_network_data()["cycle"].to_integer(); }

    // Goes on with a board that holds exactly these jobs.
    void use_board(const List& board_jobs, const Dictionary& changes = {}) {
        // Takes the way through the save data, so the jobs have to pass the checks of a restore.
        // The plan id stays the same. A failing ASSERT leaves this helper but not the test that
        // called it.
        Dictionary data = jobs.to_save_data();
        Dictionary board = *data["host_board"].to_dictionary();
        board.set("jobs", board_jobs);
        data.set("host_board", board);
        for (const auto& [key, value] : changes) data.set(key, value);
        ASSERT_TRUE(jobs.restore_from_save_data(data));
    }
};

// Pays 40 coins and 50 experience. The condition is set last, so it can add fields or replace
// those above.
Dictionary make_job(std::string_view id, int kind, int target, const Dictionary& condition = {}) {
    Dictionary job{{"id", id},         {"title", "a title"}, {"description", ""}, {"kind", kind},
                   {"target", target}, {"fish_coin", 40},    {"experience", 50}};
    for (const auto& [key, value] : condition) job.set(key, value);
    return job;
}

TEST(PlayerJobService, PaysWhatWasDoneOnce) {
    const TestFolder folder;
    JobGame game(folder);
    game.sell(7);
    EXPECT_EQ(game.jobs.to_save_data(), PlayerJobService::default_save_data()); // not in the game yet
    game.play();
    // Neither a refused sale nor one without fish may count.
    game.sell(7, false);
    game.sell(0);
    EXPECT_EQ(game.job("sell_fish").progress, 0);

    // Ten fish finish a job for five: the daily job stops at 5, while the lifetime job counts all
    // 10.
    game.sell(10);
    // The id of a daily claim is the plan id, a slash and the job id. Lifetime jobs are claimed by
    // the job id alone.
    const std::string claim_id = game.jobs.get_plan_id() + "/sell_fish";
    PlayerJobService::ShownJob job = game.job("sell_fish");
    EXPECT_TRUE(job.progress == 5 && job.is_done && job.claim_id == claim_id);
    EXPECT_EQ(game.status, "job complete — payment ready on the tidewire");
    EXPECT_EQ(game.job("sell_50").progress, 10);

    EXPECT_TRUE(game.jobs.claim(claim_id));
    EXPECT_EQ(game.status, "payment received — $40 and 50 xp");
    // None of these may pay: a claim already paid, an empty id, and a lifetime job that stands at
    // 10 of 50.
    EXPECT_FALSE(game.jobs.claim(claim_id) || game.jobs.claim("") || game.jobs.claim("sell_50"));
    game.sell(5);
    job = game.job("sell_fish");
    // A paid job still shows as done, but without a claim id there is nothing more to collect.
    EXPECT_TRUE(job.progress == 5 && job.is_done && job.claim_id.empty());
    EXPECT_EQ(game.wallet.get_balance(), 40);
    EXPECT_EQ(game.experience.get_total_experience(), 50);

    SavedGame next(folder); // the claim was on the disk at once
    EXPECT_TRUE(next.saves.load_player_data());
    EXPECT_EQ(next.wallet.get_balance(), 40);
    EXPECT_TRUE(next.jobs.get_pending_rewards().empty());
}

// The disk is slow, and so the button is still there.
TEST(PlayerJobService, PaysOnceWhoeverAsksTwice) {
    const TestFolder folder;
    JobGame game(folder, Vec2i(64, 36));
    game.play();
    // Fifty fish finish the daily job and the lifetime job at once, so both kinds of claim can be
    // tried below.
    game.sell(50);
    ASSERT_TRUE(game.saves.save_if_dirty());
    std::vector<std::string> told;
    game.jobs.status_changed.connect([&](const std::string& text) { told.push_back(text); });
    for (const std::string& claim_id : {game.jobs.get_plan_id() + "/sell_fish", std::string("sell_50")}) {
        // The coin changes the wallet after the last save, so a save is due when begin_saving is
        // called. The three claims then arrive before finish_changes, and one of them may pay.
        game.wallet.credit(1);
        game.saves.begin_saving();
        for (int i = 0; i < 3; ++i) game.jobs.claim(claim_id);
        game.saves.finish_changes();
    }
    EXPECT_EQ(told, (std::vector<std::string>{"payment received — $40 and 50 xp",
                                              "payment received — $125 and 200 xp"}));
    // The 2 are the coins credited in the loop, one for each claim.
    EXPECT_EQ(game.wallet.get_balance(), 2 + 40 + 125);
}

TEST(PlayerJobService, CountsWhatEachJobAsksFor) {
    const TestFolder folder;
    JobGame game(folder);
    game.play();
    using namespace JobCatalog;
    // Each job differs in what it asks for, and their order gives the digits below. The target of
    // 9 keeps every job open and each count to a single digit.
    game.use_board({make_job("any", CATCH_TOTAL, 9), make_job("fresh", CATCH_WATER, 9, {{"water_type", 0}}),
                    make_job("other", CATCH_WATER, 9, {{"water_type", 2}}),
                    make_job("fine", CATCH_QUALITY, 9, {{"minimum_quality", 2}}),
                    make_job("night", CATCH_PHASE, 9, {{"phase", 3}}),
                    make_job("fog", CATCH_WEATHER, 9, {{"weather", 3}}),
                    make_job("bass", CATCH_SPECIES, 9, {{"fish_id", "bass"}}),
                    make_job("level", REACH_LEVEL, 9)});
    const auto progress = [&] {
        std::string counts;
        for (const auto& job : game.jobs.get_daily_jobs()) counts += format("%d", job.progress);
        return counts;
    };
    game.time.set_authoritative_time(20.2); // dusk
    game.weather.apply_authoritative_snapshot(WorldWeatherService::SUNNY, 100);
    game.catch_fish("bass");
    // Of the eight, the bass counts for "any" and "bass". It is still dusk and sunny, so night and
    // fog stay at 0.
    EXPECT_EQ(progress(), "10000010");
    game.time.set_authoritative_time(20.6); // night
    game.weather.apply_authoritative_snapshot(WorldWeatherService::FOGGY, 100);
    game.catch_fish("goldfish", FishQuality::IMPRESSIVE); // lives in both waters
    // The goldfish raises "any" to 2 and counts for water 0, quality, night and fog, but not for
    // water 2. The level job doesn't move with catches.
    EXPECT_EQ(progress(), "21011110");
    // A null catch and one without a species are passed over, and even the job for any fish
    // ignores them.
    game.catch_received.emit(nullptr);
    game.catch_received.emit(std::make_shared<FishCatch>());
    EXPECT_EQ(progress(), "21011110");
    EXPECT_EQ(game.job("catch_100").progress, 2);
}

TEST(PlayerJobService, LosesNothingWhenAClaimCannotBeSaved) {
    const TestFolder folder;
    JobGame game(folder);
    game.play();
    game.sell(50);
    ASSERT_TRUE(game.saves.save_if_dirty());
    const std::string daily = game.jobs.get_plan_id() + "/sell_fish";
    const Dictionary before = game.progress();
    // Makes every step on every file fail until it is set back to nullptr.
    game.files().fails = [](Files::Step, const Files::Path&) { return true; };
    EXPECT_FALSE(game.jobs.claim(daily) || game.jobs.claim("sell_50"));
    game.files().fails = nullptr;
    // Compares the whole progress, so payment, experience and the claimed mark must all have been
    // taken back together.
    EXPECT_EQ(game.progress(), before);

    // Who knows all there is to know can't be paid with more of it.
    const int64_t most = PlayerExperience::MAX_TOTAL_EXPERIENCE;
    game.experience.restore_total_experience(most);
    // Money and experience are paid together or not at all, so the 40 coins stay out of the wallet
    // too.
    EXPECT_FALSE(game.jobs.claim(daily));
    EXPECT_EQ(game.wallet.get_balance(), 0);
    game.experience.restore_total_experience(0);
    EXPECT_TRUE(game.jobs.claim(daily) && game.jobs.claim("sell_50"));
    EXPECT_EQ(game.wallet.get_balance(), 40 + 125);
    // The next selling job appears once sell_50 is claimed, and it starts with the 50 fish already
    // sold.
    EXPECT_EQ(game.job("sell_500").progress, 50);
}

TEST(PlayerJobService, WaitsWithAJobWhileTooManyPaymentsArePending) {
    const TestFolder folder;
    JobGame game(folder);
    game.play();
    List rewards;
    // Fills the list of payments to 64, the most it holds.
    for (int i = 0; i < 64; ++i)
        rewards.push_back(Dictionary{{"claim_id", format("old/%d", i)},
                                     {"source_plan_id", "old"},
                                     {"source_job_id", format("%d", i)},
                                     {"title", ""},
                                     {"fish_coin", 1.0},
                                     {"experience", 0}});
    game.use_board({make_job("any", JobCatalog::CATCH_TOTAL, 1)}, {{"pending_rewards", rewards}});
    game.catch_fish("bass");
    // The catch is counted, but without room for its payment the job doesn't become done.
    EXPECT_EQ(game.job("any").progress, 1);
    EXPECT_FALSE(game.job("any").is_done);
    EXPECT_TRUE(game.jobs.claim("old/5"));
    // The claim has made room for one. The next catch lets the job finish although its progress
    // was full before, and the list is back at 64.
    game.catch_fish("bass");
    EXPECT_FALSE(game.job("any").claim_id.empty());
    EXPECT_EQ(game.jobs.get_pending_rewards().size(), 64u);
}

TEST(PlayerJobService, HangsUpANewBoardEveryMorningAtEight) {
    const TestFolder folder;
    JobGame game(folder);
    EXPECT_EQ(game.jobs.get_time_until_refresh_text(), "daily jobs unavailable");
    EXPECT_TRUE(game.jobs.get_host_board_network_data().empty());
    game.play();
    const std::string first = game.jobs.get_plan_id();
    // The 8 skips "daily:0:", and the rest must be 24 hex digits.
    EXPECT_TRUE(first.starts_with("daily:0:") && Text::is_hex(first.substr(8), 24)) << first;
    // A day of 24 hours lasts 60 real minutes, so an hour is 2:30 and the half hour further down
    // is 1:15.
    EXPECT_EQ(game.jobs.get_time_until_refresh_text(), "refreshes in 60:00");
    EXPECT_EQ(game.jobs.get_forecast().size(), 12u);
    EXPECT_EQ(game.weather.get_weather(), game.jobs.get_forecast()[0].weather);
    // Finishes a job and leaves its payment unclaimed, to see below that it outlives the board.
    game.sell(5);

    game.hours_pass(23.5);
    EXPECT_EQ(game.jobs.get_plan_id(), first);
    EXPECT_EQ(game.jobs.get_time_until_refresh_text(), "refreshes in 1:15");
    game.time.set_authoritative_time(15); // the island's clock jumps, the day of work goes on
    EXPECT_EQ(game.jobs.get_time_until_refresh_text(), "refreshes in 1:15");
    game.hours_pass(0.5);
    EXPECT_EQ(game.cycle(), 1);
    // The anchor follows the island's clock, which was set to 15 and then ran on to 15.5. Segments
    // of two hours from 8 on give (15.5 - 8) / 2 = 3.75, so segment 3.
    EXPECT_EQ(game.jobs.get_host_board_network_data()["schedule_anchor_index"], Value(3));
    EXPECT_FALSE(game.job("sell_fish").is_done);
    EXPECT_EQ(game.jobs.get_pending_rewards().size(), 1u);
    game.hours_pass(0.5);
    EXPECT_EQ(game.cycle(), 1);
    // Zero, negative, infinite and undefined hours must leave the day of work where it is.
    for (const double hours : {0.0, -3.0, double(INFINITY), double(NAN)})
        game.time.natural_time_advanced.emit(hours);
    EXPECT_EQ(game.cycle(), 1);
    // One signal with a whole day in it brings the next board just as many small steps do.
    game.time.natural_time_advanced.emit(24); // a machine that slept
    EXPECT_EQ(game.cycle(), 2);

    const std::string third = game.jobs.get_plan_id();
    ASSERT_TRUE(game.saves.save_now());
    SavedGame next(folder);
    ASSERT_TRUE(next.saves.load_player_data());
    next.play();
    // Entering the game must keep the board from the save and not draw a new one.
    EXPECT_EQ(next.jobs.get_plan_id(), third);
    EXPECT_EQ(next.progress()["jobs"], game.progress()["jobs"]);
}

TEST(PlayerJobService, TakesAHostsBoardOnlyWhenItIsTheRightOne) {
    const TestFolder hosts, visitors;
    JobGame host(hosts), visitor(visitors);
    host.play();
    visitor.play();
    const std::string own_plan = visitor.jobs.get_plan_id();
    visitor.sell(3);
    // Away from home the own board is taken down at once, and the list stays empty until the
    // host's board arrives.
    visitor.jobs.follow_session(false);
    EXPECT_TRUE(visitor.jobs.get_daily_jobs().empty());

    // The board has been on the host's disk before, where whole numbers may become reals.
    Dictionary board = host.jobs.get_host_board_network_data();
    board.set("cycle", 0.0);
    for (Value& job : *board.find("jobs")->to_list())
        job.to_dictionary()->set("target", *job["target"].to_number());
    Dictionary wrong = board;
    // A reference into the copy, so the change below goes into wrong and leaves board as it was.
    Dictionary& first_job = *(*wrong.find("jobs")->to_list())[0].to_dictionary();
    first_job.set("fish_coin", 36);
    // One payment that differs is enough to refuse the board, and so is a value that is no
    // dictionary. Nothing of a refused board is hung up.
    EXPECT_FALSE(visitor.jobs.apply_remote_board(wrong) || visitor.jobs.apply_remote_board("board"));
    EXPECT_TRUE(visitor.jobs.get_daily_jobs().empty());

    board.set("daily_clock_hour", 7.5);
    EXPECT_TRUE(visitor.jobs.apply_remote_board(board));
    EXPECT_EQ(visitor.jobs.get_plan_id(), host.jobs.get_plan_id());
    EXPECT_EQ(visitor.jobs.get_forecast(), host.jobs.get_forecast());
    EXPECT_EQ(visitor.job("sell_fish").progress, 0);
    // The daily clock stands at 7.5 and the board changes at 8, which leaves half an hour, or
    // 1:15. The visitor's own clock doesn't matter here.
    EXPECT_EQ(visitor.jobs.get_time_until_refresh_text(), "refreshes in 1:15");

    // Time goes on; what the visitor loads or resets then leaves the host's board and clock alone.
    visitor.sell(4);
    visitor.time.natural_time_advanced.emit(0.25);
    const Dictionary saved = visitor.jobs.to_save_data();
    EXPECT_TRUE(visitor.jobs.restore_from_save_data(saved));
    EXPECT_EQ(visitor.job("sell_fish").progress, 4);
    visitor.jobs.reset_to_defaults();
    EXPECT_EQ(visitor.job("sell_fish").progress, 0);
    // A quarter of an hour is left, which is 37.5 seconds and is shown rounded up. The reset has
    // cleared the progress but not the host's clock.
    EXPECT_EQ(visitor.jobs.get_time_until_refresh_text(), "refreshes in 0:38");
    EXPECT_TRUE(visitor.jobs.restore_from_save_data(saved));

    // Off and back on the same day: the work goes on.
    board.set("daily_clock_hour", 30);
    visitor.jobs.follow_session(false);
    EXPECT_TRUE(visitor.jobs.apply_remote_board(board));
    EXPECT_EQ(visitor.job("sell_fish").progress, 4);
    EXPECT_EQ(visitor.jobs.get_time_until_refresh_text(), "refreshes in 0:38");

    // At home the own board hangs as before, and nothing done elsewhere counts for it.
    visitor.jobs.follow_session(true);
    EXPECT_EQ(visitor.jobs.get_plan_id(), own_plan);
    // Shows neither the 4 fish sold on the visit nor the 3 sold at home before it.
    EXPECT_EQ(visitor.job("sell_fish").progress, 0);
    Dictionary elsewhere = saved;
    // The save was made on the visit, so this completion belongs to the host's plan and must not
    // finish the job of the same name at home.
    elsewhere.set("daily_completions", Dictionary{{"sell_fish", 5}});
    EXPECT_TRUE(visitor.jobs.restore_from_save_data(elsewhere));
    EXPECT_FALSE(visitor.job("sell_fish").is_done);
}

TEST(PlayerJobService, PaysEachJobOfAPlanOnceHoweverOftenOneComesBack) {
    const TestFolder hosts, visitors;
    JobGame host(hosts);
    host.play();
    const Dictionary board = host.jobs.get_host_board_network_data();
    // Both days use the same folder, and the second visitor has to learn from the save what the
    // first was paid for.
    for (int day = 0; day < 2; ++day) { // the second time from the save
        JobGame visitor(visitors);
        ASSERT_TRUE(visitor.saves.load_player_data());
        visitor.play();
        for (int visit = 0; visit < 2; ++visit) {
            for (const bool is_at_home : {true, false}) {
                visitor.jobs.follow_session(is_at_home);
                EXPECT_TRUE(is_at_home || visitor.jobs.apply_remote_board(board));
                visitor.sell(5);
                const PlayerJobService::ShownJob job = visitor.job("sell_fish");
                EXPECT_TRUE(job.is_done && job.progress == 5);
                // Pays in the first round alone, once at home and once away, which makes 2 * 40.
                // Later rounds show the job as done again but have nothing to claim.
                EXPECT_EQ(visitor.jobs.claim(job.claim_id), day + visit == 0);
            }
        }
        EXPECT_EQ(visitor.wallet.get_balance(), 2 * 40);
        ASSERT_TRUE(visitor.saves.save_now());
    }
}

// A host may call his plans what he likes, and each can still be saved.
TEST(PlayerJobService, TellsPlansApartWhoseNamesBeginAlike) {
    const TestFolder folder;
    JobGame visitor(folder);
    visitor.play();
    // Gets a sound board for a chosen plan id: the id is put into the own save, the board is made
    // from it at home, and then it is taken over as if it came from a host.
    const auto visit = [&](const std::string& plan_id) {
        visitor.jobs.follow_session(true);
        Dictionary own = visitor.jobs.to_save_data();
        own.find("host_board")->to_dictionary()->set("plan_id", plan_id);
        ASSERT_TRUE(visitor.jobs.restore_from_save_data(own));
        visitor.jobs.follow_session(true); // makes the board of this plan
        const Dictionary board = visitor.jobs.get_host_board_network_data();
        visitor.jobs.follow_session(false);
        ASSERT_TRUE(visitor.jobs.apply_remote_board(board));
    };
    // A plan id of 96 characters that begins with "a/". Claim ids join plan and job with a slash,
    // so a search for names that begin with "a/" would find this plan's work for the plan "a" as
    // well.
    visit("a/" + std::string(94, 'x'));
    visitor.sell(5);
    EXPECT_TRUE(visitor.job("sell_fish").is_done);
    visit("a");
    EXPECT_FALSE(visitor.job("sell_fish").is_done);
    visitor.wallet.credit(1);
    // The credit makes a save due, and this one has to hold the work done under the long plan id.
    EXPECT_TRUE(visitor.saves.save_now());
}

TEST(PlayerJobService, HangsUpABoardThatAllCanDoAndBeginsInSunshine) {
    // Each game draws its own plan id, so several games over several days cover many different
    // boards.
    for (int i = 0; i < 20; ++i) {
        const TestFolder folder;
        JobGame game(folder);
        game.play();
        for (int day = 0; day < 3; ++day) {
            std::vector<JobCatalog::Job> jobs;
            for (const auto& job : game.jobs.get_daily_jobs()) jobs.push_back(job);
            EXPECT_TRUE(JobCatalog::can_be_done(jobs, fish_catalog()->candidates, true));
            // Holds for the first day alone: a new player's first two segments, four hours from 8
            // on, are sunny.
            for (size_t segment = 0; segment < 2 && day == 0; ++segment)
                EXPECT_EQ(game.jobs.get_forecast()[segment].weather, WorldWeatherService::SUNNY);
            game.time.natural_time_advanced.emit(24);
        }
    }
}

// The host goes on with a saved board, but his tables are new, and those of his guests too.
TEST(PlayerJobService, MakesABoardOfOldTablesAnew) {
    const TestFolder hosts, visitors;
    JobGame host(hosts), visitor(visitors);
    host.play();
    // This job is not one that the catalog makes, so the board stands for one from older tables.
    host.use_board({make_job("old", JobCatalog::CATCH_TOTAL, 3)});
    // Following the own session again makes the board anew from its plan id. The visitor then
    // accepts it, and the job for selling five fish is back.
    host.jobs.follow_session(true);
    visitor.play();
    visitor.jobs.follow_session(false);
    EXPECT_TRUE(visitor.jobs.apply_remote_board(host.jobs.get_host_board_network_data()));
    EXPECT_EQ(host.job("sell_fish").target, 5);
}

TEST(PlayerJobService, RefusesWhatNoSaveCanHold) {
    const TestFolder folder;
    JobGame game(folder);
    game.play();
    game.sell(5);
    const Dictionary sound = game.jobs.to_save_data();
    // The sale above finished a job, so there is one real payment to build the cases from.
    const Dictionary reward = *sound["pending_rewards"].to_list()->at(0).to_dictionary();
    Dictionary long_claim = reward, many;
    long_claim.set("claim_id", std::string(197, 'a'));
    for (int i = 0; i < 9; ++i) many.set(format("%d", i), 1);
    List claims;
    for (int i = 0; i < 65; ++i) claims.push_back(format("%d", i));
    struct Case {
        const char* key;
        Value value;
        bool is_sound;
    };
    // Each case replaces one key of a sound save. A whole number written as 1.0 and an unknown key
    // are accepted. The same payment twice is accepted as well but kept once, while a lifetime
    // claim listed twice is refused.
    for (const Case& c :
         {Case{"format_version", 1.0, true}, Case{"format_version", 2, false},
          Case{"host_board", Dictionary(), true}, Case{"host_board", Dictionary{{"cycle", 1}}, false},
          Case{"daily_progress", many, false}, Case{"daily_completions", List(), false},
          Case{"daily_completions", Dictionary{{"sell_fish", 5}}, true}, Case{"daily_clock_hour", 24, false},
          Case{"pending_rewards", List{reward, reward}, true},
          Case{"pending_rewards", List{long_claim}, false}, Case{"lifetime_claimed", claims, false},
          Case{"lifetime_claimed", List{"catch_100", "catch_100"}, false}, Case{"statistics", nullptr, false},
          Case{"statistics", Dictionary{{"fish_caught", 1}}, false}, Case{"more", 1, true}}) {
        Dictionary data = sound;
        data.set(c.key, c.value);
        EXPECT_EQ(game.jobs.restore_from_save_data(data), c.is_sound) << c.key << Json::text_of(c.value);
        // Holds for both outcomes: a refused save leaves the earlier payment in place, and an
        // accepted one brings it along.
        EXPECT_EQ(game.jobs.get_pending_rewards().size(), 1u) << c.key;
        // Goes back to the sound state, so that no case builds on the one before.
        EXPECT_TRUE(game.jobs.restore_from_save_data(sound));
    }
    Dictionary data = sound;
    // A save may lack the clock's hour, but not the statistics.
    data.erase("daily_clock_hour");
    EXPECT_TRUE(game.jobs.restore_from_save_data(data));
    data.erase("statistics");
    EXPECT_FALSE(game.jobs.restore_from_save_data(data));
}

} // namespace
