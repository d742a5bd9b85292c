/*
 * Checks that a Codec gives back each value it has written, and that it answers with nothing when
 * the bytes are no sound message. The tests share one Codec that knows two keys beforehand, and
 * written() turns a Value into its bytes. The reader is fed with these, with bytes made by hand
 * and with good ones damaged at random.
 */
#include <gtest/gtest.h>

#include <limits>

#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/network/Codec.h"

namespace {

const Codec& codec() {
    static const Codec known({"peer_id", "position"});
    return known;
}

Bytes written(const Value& value) {
    Bytes bytes;
    codec().write(value, bytes);
    return bytes;
}

TEST(Codec, GivesBackEveryValueBitForBit) {
    const double infinity = std::numeric_limits<double>::infinity();
    List numbers;
    // 5e-324 is the smallest double above zero. NaN couldn't be checked in this way, as it equals
    // nothing, not even itself.
    for (const double real : {0.0, 1.0, 0.1, 12.345, 1.0 / 1024, -1.0 / 1024, 1e300, 5e-324, 131071.5,
                              131072.0, infinity, -infinity})
        for (const double sign : {1.0, -1.0}) numbers.push_back(real * sign);
    for (const int64_t integer : {int64_t(0), int64_t(127), int64_t(128), int64_t(-1), INT64_MAX, INT64_MIN})
        numbers.push_back(integer);
    List large;
    for (int i = 0; i < 100; ++i)
        large.push_back(Dictionary{{"peer_id", i}, {"own key", format("text %d", i)}});
    const Dictionary mixed{{"position", List{1.5, 2, true, nullptr}},
                           {"", ""},
                           {"é", Bytes{0, 255}},
                           {std::string(300, 'k'), List{}}};
    for (const Value& value :
         {Value(numbers), Value(large), Value(mixed), Value(std::string(40, 'x')), Value(Dictionary())}) {
        const std::optional<Value> back = codec().read(written(value));
        ASSERT_TRUE(back) << Json::write_compact(value);
        EXPECT_EQ(*back, value) << Json::write_compact(value);
    }
    // EXPECT_EQ takes 0.0 and -0.0 for equal, so a lost sign would pass unseen above.
    EXPECT_TRUE(std::signbit(*codec().read(written(-0.0))->to_number()));
    // The three coordinates alone would fill 24 bytes as plain doubles, so this holds only if
    // numbers and known keys are written short.
    EXPECT_LE(written(List{Dictionary{{"peer_id", 3}, {"position", List{10.25, 1.0, -3.5}}}}).size(), 16u);
}

TEST(Codec, RefusesWhatIsTooDeepTooMuchOrNoValue) {
    Value deep;
    // Seventeen lists inside each other are one too many. The first element of the outermost has
    // sixteen and is still read.
    for (int i = 0; i < 17; ++i) deep = List{deep};
    EXPECT_FALSE(codec().read(written(deep)));
    EXPECT_TRUE(codec().read(written((*deep.to_list())[0])));
    EXPECT_FALSE(codec().read(Bytes(100000, 0x41))); // lists in lists in lists
    EXPECT_FALSE(codec().read(written(List(100, 1)), {.values = 99}));
    EXPECT_FALSE(codec().read(written("\xff\xfe"))); // no UTF-8
    EXPECT_FALSE(
        codec().read(Bytes{9, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff})); // a list longer than the message
    EXPECT_FALSE(codec().read(Bytes{0, 0}));                         // something after the value
    EXPECT_FALSE(codec().read({}));
    // codec() copes with keys it doesn't list, such as "own key" above. Here the writer lists a
    // key that the reader doesn't, and the message is refused, so both ends need the same list.
    const Codec newer({"peer_id", "position", "added later"});
    Bytes bytes;
    newer.write(Dictionary{{"added later", 1}}, bytes);
    EXPECT_FALSE(codec().read(bytes));
}

// Whatever a stranger sends is either a value, which is then written and read alike, or nothing.
TEST(Codec, EndsWellWithDamagedBytes) {
    Random random(7);
    const Bytes good = written(
        List{Dictionary{{"peer_id", 3}, {"position", List{10.25, 0.1, -3.5}}, {"name", "Ann"}},
             Dictionary{{"peer_id", 4}, {"position", List{1, Bytes{1, 2}, nullptr}}, {"name", "Bo"}}, "end"});
    int values = 0;
    for (int round = 0; round < 20000; ++round) {
        Bytes bytes = good;
        // One to four bytes are overwritten, and in about three rounds of ten the end is cut off
        // too, perhaps down to nothing. A round that gives no value has passed just by returning.
        for (int64_t i = random.integer(1, 4); i > 0; --i)
            bytes[random.integer(0, bytes.size() - 1)] = uint8_t(random.next());
        if (random.real() < 0.3) bytes.resize(random.integer(0, bytes.size()));
        const std::optional<Value> value = codec().read(bytes);
        if (!value) continue;
        ++values;
        const Bytes again = written(*value);
        // The damaged bytes needn't be in the form that write() gives, so the comparison is
        // between two writings. Comparing the values would fail on a NaN, which damage may well
        // produce.
        EXPECT_EQ(written(*codec().read(again)), again);
    }
    // Without enough readable rounds, the check in the loop would prove little.
    EXPECT_GT(values, 1000);
}

} // namespace
