/*
 * Checks the rules by which a plan id becomes four daily jobs and twelve segments of weather,
 * along with the reading of jobs and the order of lifetime jobs. The daily jobs are made first and
 * then passed to the weather, which has to give a fog job its fog. Since other games work out the
 * same board from the same id, some results are compared letter by letter.
 */
#include "game/jobs/JobCatalog.h"

#include "engine/core/Text.h"
#include "tests/TestContent.h"

namespace {

using namespace JobCatalog;

// Puts a space after each id, the last one too, so the expected texts end in a space.
std::string ids_of(const std::vector<Job>& jobs) {
    std::string ids;
    for (const Job& job : jobs) ids += job.id + " ";
    return ids;
}

// One letter for each segment.
std::string weather_of(const WorldWeatherService::DailyPlan& schedule) {
    std::string letters;
    // The letters stand in the order of the weather's values, with fog at 3. A value of 4 would
    // pick the closing null character, so a new weather needs its letter here.
    for (const auto& segment : schedule) letters += "scrf"[segment.weather];
    return letters;
}

// Whether others will take it over.
bool is_sound(const Job& job) { return Entries<Job>::read(Entries<Job>::write(job)) == job; }

// What other players' games must make of the same plan, whatever compiler made them.
TEST(JobCatalog, MakesTheSameBoardOnEveryMachine) {
    const auto& all = fish_catalog()->candidates;
    // The choice of jobs depends on the list of species it is given. With the list cut to a fixed
    // length, fish added at the end leave the expected boards as they are.
    const Species species(all.begin(), all.begin() + 53); // those of the first games; new ones come last
    struct Case {
        const char* plan_id;
        int anchor;
        const char *jobs, *weather;
    };
    // The first case shows the tie between the two texts: it has a fog job and anchor 0, and its
    // weather has an f at segments 0 and 6. A change to the way boards are drawn shows up here,
    // and games with and without it would no longer agree on a board.
    for (const Case& c :
         {Case{"daily:0:000102030405060708090a0b", 0, "fresh_catches sell_fish fog_catch quality_catch ",
               "fsccfsfsrfss"},
          Case{"daily:7:ffeeddccbbaa998877665544", 9,
               "fresh_catches sell_fish species_mackerel_atlantic night_catch ", "sfcrfsscrcsf"},
          Case{"daily:12:0123456789abcdef01234567", 4,
               "fresh_catches sell_fish quality_catch species_saugeye ", "ccccsssrcscs"}}) {
        const std::vector<Job> jobs = generate_daily_jobs(c.plan_id, species);
        EXPECT_EQ(ids_of(jobs), c.jobs);
        EXPECT_EQ(weather_of(generate_weather_schedule(c.plan_id, jobs, c.anchor)), c.weather);
    }
}

TEST(JobCatalog, FillsEveryBoardWithFourSoundJobs) {
    const auto shouting = make_fish("Shouting");
    std::set<std::string> seen;
    for (int i = 0; i < 200; ++i) {
        const std::string plan_id = format("plan %d", i);
        // The null entry has to be passed over without harm. The odd capital shows that the job's
        // id keeps the spelling of the species, while its description is in small letters.
        const std::vector<Job> alone = generate_daily_jobs(plan_id, {nullptr, shouting});
        for (const Job& job : alone)
            if (job.fish_id == "Shouting") {
                EXPECT_EQ(job.id, "species_Shouting");
                EXPECT_EQ(job.description, "catch 3 shouting");
            }
        // Without species and with the last argument false, no job may depend on the weather. That
        // leaves quality and night for the last two places, in either order, hence the set.
        const std::vector<Job> dry = generate_daily_jobs(plan_id, {}, false);
        EXPECT_TRUE(weather_requirements(dry).empty());
        EXPECT_EQ(std::set({ids_of({dry[2]}), ids_of({dry[3]})}),
                  (std::set<std::string>{"quality_catch ", "night_catch "}));

        for (const std::vector<Job>& board : {alone, dry}) {
            ASSERT_EQ(board.size(), DAILY_JOB_COUNT);
            EXPECT_EQ(ids_of({board[0], board[1]}), "fresh_catches sell_fish ");
            EXPECT_NE(board[2].id, board[3].id);
            EXPECT_TRUE(std::ranges::all_of(board, is_sound));
            for (const Job& job : board) seen.insert(job.id);
        }
    }
    // Two jobs are on every board and four share the other two places. Over 200 plans each of the
    // six has to turn up at least once.
    EXPECT_EQ(seen.size(), 6u);
}

TEST(JobCatalog, PromisesTheWeatherThatAJobNeeds) {
    const std::vector<Job> foggy{{.kind = CATCH_WEATHER, .weather = WorldWeatherService::FOGGY}};
    // The segment of the second fog, halfway between the first one and the end at 12: anchor 4
    // gives (4 + 12) / 2 = 8. Anchors outside 0 to 10 are clamped. At 10 the two fogs are still
    // apart, in segments 10 and 11.
    constexpr int LATE[] = {6, 6, 7, 7, 8, 8, 9, 9, 10, 10, 11, 11};
    for (int anchor = -1; anchor <= 12; ++anchor) {
        const int early = std::clamp(anchor, 0, 10);
        const WorldWeatherService::DailyPlan schedule = generate_weather_schedule("plan", foggy, anchor);
        ASSERT_EQ(schedule.size(), 12u);
        EXPECT_EQ(schedule[size_t(early)].weather, WorldWeatherService::FOGGY) << anchor;
        EXPECT_EQ(schedule[size_t(LATE[early])].weather, WorldWeatherService::FOGGY) << anchor;
    }
    const WorldWeatherService::DailyPlan schedule = generate_weather_schedule("plan", {});
    // Segments last two hours and begin at 8, so segment 8 starts at 8 + 16 = 24, which is hour 0,
    // and segment 11 at hour 6.
    EXPECT_EQ(schedule[0].start_hour, 8);
    EXPECT_EQ(schedule[8].start_hour, 0);
    EXPECT_EQ(schedule[11].start_hour, 6);
}

TEST(JobCatalog, RefusesUnsoundJobs) {
    // Sits on the edge of what is allowed: empty texts, the highest payment, no experience, and a
    // target of 5.0, which counts as whole.
    const Dictionary sound{{"id", "a"},     {"title", ""},         {"description", ""}, {"kind", REACH_LEVEL},
                           {"target", 5.0}, {"fish_coin", 100000}, {"experience", 0}};
    const auto is_valid_job = [](const Value& job) {
        return Entries<Job>::read(job, Integers::LENIENT).has_value();
    };
    EXPECT_TRUE(is_valid_job(sound));
    // Each entry spoils one field of the sound job, so a refusal can be put down to that field.
    // The two kinds fail because the job lacks the species or weather that they need.
    for (const auto& [key, value] : std::vector<Value::Entry>{{"id", ""},
                                                              {"id", std::string(97, 'a')},
                                                              {"title", nullptr},
                                                              {"description", std::string(161, 'a')},
                                                              {"kind", 10},
                                                              {"kind", CATCH_SPECIES}, // without a species
                                                              {"kind", CATCH_WEATHER},
                                                              {"target", 0},
                                                              {"target", 5.5},
                                                              {"target", "5"},
                                                              {"fish_coin", 100001},
                                                              {"experience", -1}}) {
        Dictionary job = sound;
        job.set(key, value);
        EXPECT_FALSE(is_valid_job(job)) << key;
    }
    Dictionary odd = sound;
    odd.set("kind", CATCH_QUALITY);
    odd.set("minimum_quality", 4);
    EXPECT_TRUE(is_valid_job(odd));
    odd.set("minimum_quality", 5);
    EXPECT_FALSE(is_valid_job(odd) || is_valid_job("a") || is_valid_job(nullptr));
}

TEST(JobCatalog, LeadsFromOneLifetimeJobToTheNext) {
    std::vector<std::string> claimed;
    // With no fish to discover, there is one job each for catching, selling and levels.
    EXPECT_EQ(ids_of(visible_lifetime_jobs(0, claimed)), "catch_100 sell_50 level_5 ");
    std::string story;
    // Claims the first visible job until none is left. The next job of a line takes the place of
    // the claimed one, so the story tells each line to its end before the next begins. With 53
    // species, two jobs about the whole catalog follow.
    for (std::vector<Job> jobs; !(jobs = visible_lifetime_jobs(53, claimed)).empty();) {
        EXPECT_TRUE(std::ranges::all_of(jobs, is_sound));
        story += format("%s %s %d; ", jobs[0].title, jobs[0].description, jobs[0].fish_coin);
        claimed.push_back(jobs[0].id);
    }
    EXPECT_EQ(claimed.size(), 12u);
    EXPECT_EQ(story, "seasoned angler catch 100 fish 150; seasoned angler catch 1000 fish 700; "
                     "seasoned angler catch 5000 fish 2500; fish coin regular sell 50 fish 125; "
                     "fish coin regular sell 500 fish 600; fish coin regular sell 2500 fish 2200; "
                     "reach level 5 reach player level 5 100; reach level 10 reach player level 10 250; "
                     "reach level 25 reach player level 25 1000; reach level 50 reach player level 50 3000; "
                     "complete the catalog discover all 53 cataloged fish 500; "
                     "quality master collect every quality of all 53 fish 1500; ");
}

} // namespace
