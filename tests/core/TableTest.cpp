/*
 * Reads a table with a fault in nearly each row and checks that the good rows remain and that the
 * log names file, line and reason. Faults in a row's form show while loading, faults in a cell
 * only when the cell is read as some type.
 */
#include "tests/TestContent.h"

#include "engine/core/Table.h"

namespace {

TEST(Table, NamesTheFileTheLineAndTheReasonOfEveryFault) {
    TestContent test;
    test.write("pets.table", "# Who lives here.\n"
                             "name    legs  likes\n"
                             "cat     4     fish \"a warm lap\"\n"
                             "spider  many  -\n"
                             "cat     5     -\n"
                             "snake   0\n");
    Table table(test.content, "pets");
    // The second cat and the snake with too few columns are left out; the spider stays, since its
    // row is well formed.
    ASSERT_EQ(table.rows().size(), 2u);
    Table::Row& cat = table.rows()[0];
    EXPECT_EQ(cat.get<int>("legs"), 4);
    EXPECT_EQ(cat.get<std::vector<std::string>>("likes"), (std::vector<std::string>{"fish", "a warm lap"}));
    EXPECT_TRUE(cat.is_good());
    // Only this reading finds that "many" is no number, and it marks the row as bad.
    table.rows()[1].get<int>("legs");
    EXPECT_FALSE(table.rows()[1].is_good());
    // Asking for an unknown column spoils a row that was good until now, so is_good means
    // something only after the reading is done.
    cat.get<int>("arms");
    EXPECT_FALSE(cat.is_good());
    Table(test.content, "plants");

    const Log& log = test.content.log();
    for (const char* fault :
         {"pets.table:4: spider: \"many\" is no legs", "pets.table:5: cat: stands here already",
          "pets.table:6: snake: has 2 columns instead of 3", "pets.table:3: cat: has no column \"arms\"",
          "plants.table: cannot be read"})
        EXPECT_TRUE(log.has(LogLevel::ERROR, fault)) << fault;
}

} // namespace
