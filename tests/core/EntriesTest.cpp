/*
 * Writes a described struct to a Dictionary, reads it back, and then spoils one entry at a time to
 * see it refused. Each struct's describe names its members with their limits, and both directions
 * work from that one description. read gives a whole object or nothing, while read_into fills an
 * object that exists and can leave it partly changed.
 */
#include "engine/core/Entries.h"

#include <gtest/gtest.h>

namespace {

enum class Taste { SWEET, SALTY };

struct Fruit {
    std::string name;
    double weight = 1;
    static void describe(Entries<Fruit>& entries) {
        // For text the limits count its length, so "apples" with six letters is too long.
        entries.add("name", &Fruit::name, 1, 5);
        entries.add("weight", &Fruit::weight, 0.5, 2.0);
    }
};

struct Basket {
    int count = 7;
    Taste taste = Taste::SWEET;
    std::vector<Fruit> fruit;
    std::optional<bool> is_gift;
    static void describe(Entries<Basket>& entries) {
        entries.add("count", &Basket::count, 0, 9);
        entries.add("taste", &Basket::taste, Taste::SWEET, Taste::SALTY);
        // For a list the limits count its elements, and each element is checked by its own
        // describe.
        entries.add("fruit", &Basket::fruit, 1, 2);
        entries.add("is_gift", &Basket::is_gift);
        // A rule across entries, which no single limit can express: with two fruits a count of 1
        // lies within 0 to 9 and is still refused.
        entries.must([](const Basket& basket) { return basket.count >= int(basket.fruit.size()); });
    }
};

TEST(Entries, ReadWhatTheyWroteAndNothingUnsound) {
    const Dictionary data = Entries<Basket>::write({2, Taste::SALTY, {{"pear", 1}, {"käki", 0.5}}, {}});
    // An empty optional writes no key, and reading accepts that the key is missing.
    EXPECT_FALSE(data.has("is_gift"));
    const std::optional<Basket> read = Entries<Basket>::read(data);
    ASSERT_TRUE(read);
    EXPECT_EQ(Entries<Basket>::write(*read), data);

    const auto with = [&](std::string_view key, const Value& value) {
        Dictionary changed = data;
        changed.set(key, value);
        return changed;
    };
    const Value apples = List{Dictionary{{"name", "apples"}, {"weight", 1}}};
    // Covers values out of range, of the wrong type, too wide for an int, or null. A real 2.0 is
    // refused here as well, since whole numbers are read strictly unless LENIENT is given.
    const std::vector<std::pair<const char*, Value>> unsound{
        {"count", 10},      {"count", 1},          {"count", 2.0},     {"count", int64_t(1) << 32},
        {"taste", 2},       {"taste", "salty"},    {"fruit", List{}},  {"fruit", apples},
        {"is_gift", "yes"}, {"fruit", List(3, 1)}, {"count", Value()},
    };
    for (const auto& [key, value] : unsound) EXPECT_FALSE(Entries<Basket>::read(with(key, value))) << key;
    EXPECT_FALSE(Entries<Basket>::read(Value()));
    EXPECT_TRUE(Entries<Basket>::read(with("count", 2.0), Integers::LENIENT));
    EXPECT_EQ(Entries<Basket>::read(with("is_gift", true))->is_gift, true);

    Basket partly;
    // The refused count keeps its default, yet taste is taken over: a failed read_into does not
    // roll back.
    EXPECT_FALSE(Entries<Basket>::read_into(partly, with("count", "many")));
    EXPECT_EQ(partly.count, 7);
    EXPECT_EQ(partly.taste, Taste::SALTY);
}

} // namespace
