#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

class Random;

// The five qualities of a caught fish, and all that follows from them.
// A quality that there isn't counts as the lowest, or changes nothing.
namespace FishQuality {

enum Tier : int { BORING, AVERAGE, IMPRESSIVE, EXCEPTIONAL, SHINY };
constexpr int TIER_COUNT = 5;
constexpr int ALL_TIERS_MASK = 31; // one bit for each: a species caught in all of them is mastered

template <class T>
using PerTier = std::array<T, TIER_COUNT>;

// clang-format off
constexpr PerTier<std::string_view> DISPLAY_NAMES      {"boring", "average", "impressive", "exceptional", "shiny"};
constexpr PerTier<double> SALE_MULTIPLIERS             {     1.0,       1.1,         1.25,           1.5,     2.0};
constexpr PerTier<int> BARRIER_HEALTH_MINIMUMS         {       1,        10,           50,           100,     200};
constexpr PerTier<int> BARRIER_HEALTH_MAXIMUMS         {       9,        50,          100,           200,     400};

// How likely each quality is, and each rarity, by the bait on the hook.
constexpr PerTier<double> BASE_ROLL_WEIGHTS            {      40,        32,           18,             8,       2};
constexpr PerTier<double> NO_BAIT_ROLL_WEIGHTS         {     100,         0,            0,             0,       0};
constexpr PerTier<double> WORM_ROLL_WEIGHTS            {      80,        10,            5,             4,       1};
constexpr PerTier<double> SNAIL_ROLL_WEIGHTS           {      68,        16,            8,             6,       2};
constexpr PerTier<double> SHRIMP_ROLL_WEIGHTS          {      56,        21,           12,             8,       3};
constexpr PerTier<double> SQUID_ROLL_WEIGHTS           {      44,        25,           16,            11,       4};
constexpr PerTier<double> ANCHOVY_ROLL_WEIGHTS         {      34,        27,           20,            13,       6};
constexpr PerTier<double> SARDINE_ROLL_WEIGHTS         {      25,        28,           23,            16,       8};
constexpr PerTier<double> LUMINOUS_ROE_ROLL_WEIGHTS    {      16,        26,           26,            20,      12};
// clang-format on

// What makes a barrier strong within the range of its quality.
constexpr double BARRIER_QUALITY_WEIGHT = 0.7, BARRIER_RARITY_WEIGHT = 0.2, BARRIER_WEIGHT_WEIGHT = 0.1;

bool is_valid(int64_t quality);
std::string display_name(int quality);
int bit_for(int quality);
double sale_multiplier(int quality);

// A value in fish coins with the quality's share: at least one more for every step above boring.
int64_t apply_sale_value(int64_t base_value, int quality);

// How much one barrier of a fight withstands.
int barrier_health_for_catch(int quality, int rarity, double weight_percentile, double variance = 1.0);

// Draws a quality. The multipliers change the base weights; a missing one counts as 1.
int roll(Random* rng, const std::vector<double>& weight_multipliers = {});
// The multipliers that make roll() follow the table of a bait.
std::vector<double> roll_weights_for_bait(const std::vector<std::string>& active_bait_tags);
// The table of a bait: its best rarity tag decides, and a bait without one counts as a worm.
std::vector<double> rarity_weights_for_bait(const std::vector<std::string>& active_bait_tags);

// "shiny bluegill" and "a shiny bluegill".
std::string qualified_name(std::string_view fish_name, int quality);
std::string qualified_name_with_article(std::string_view fish_name, int quality);

} // namespace FishQuality
