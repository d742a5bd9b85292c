#include "game/ui/menu/FishBatchSelection.h"

#include <gtest/gtest.h>

#include "engine/core/Text.h"

namespace {

// Clicks are "3", "c3" with Ctrl, "s3" with Shift and "cs3" with both; the fish are a to h from 1 on.
TEST(FishBatchSelection, FollowsClicksAsAListDoes) {
    struct Case {
        const char *clicks, *selected, *focused;
    };
    for (const Case& wanted : {
             Case{"3", "c", "c"}, Case{"3 5", "e", "e"}, Case{"3 c5", "c e", "e"},
             Case{"3 c5 c3", "e", "c"}, // looked at, though no longer selected
             Case{"5 s2", "b c d e", "b"}, Case{"5 s2 s7", "e f g", "g"}, // the range begins where it began
             Case{"1 c5 cs7", "a e f g", "g"}, Case{"s4", "d", "d"}, // there is nothing yet from which to go
             Case{"cs4 cs4", "d", "d"}, Case{"4 9", "d", "d"},       // no such fish
         }) {
        SCOPED_TRACE(wanted.clicks);
        FishBatchSelection selection;
        selection.set_visible_order({"a", "b", "c", "d", "e", "f", "g", "h"});
        std::istringstream clicks(wanted.clicks);
        for (std::string click; clicks >> click;)
            selection.apply_click(std::string(1, char('a' + click.back() - '1')),
                                  click.find('c') != click.npos, click.find('s') != click.npos);
        std::string selected;
        for (const std::string& id : selection.get_selected_ids())
            selected += (selected.empty() ? "" : " ") + id;
        EXPECT_EQ(selected, wanted.selected);
        EXPECT_EQ(selection.get_focused_id(), wanted.focused);
    }
}

TEST(FishBatchSelection, ForgetsWhatIsGoneAndRangesFollowTheNewOrder) {
    FishBatchSelection selection;
    selection.set_visible_order({"a", "b", "c", "d"});
    selection.apply_click("b", false, false);
    selection.apply_click("d", true, false);
    selection.set_visible_order({"d", "c", "a"});
    EXPECT_EQ(selection.get_selected_ids(), std::vector<std::string>{"d"});
    selection.apply_click("a", false, true);
    EXPECT_EQ(selection.get_selected_ids(), (std::vector<std::string>{"d", "c", "a"}));
    selection.set_visible_order({"c", "a"}); // where the range began has gone
    selection.apply_click("c", false, true);
    EXPECT_EQ(selection.get_selected_ids(), std::vector<std::string>{"c"});
    selection.clear();
    EXPECT_TRUE(selection.get_selected_ids().empty() && selection.get_focused_id().empty());
}

} // namespace
