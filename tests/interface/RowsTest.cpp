/*
 * Shows three lists in turn through the same Rows and checks that a row belongs to the id of its
 * thing, not to its place. A row whose id comes again is moved and filled anew, with its node and
 * focus kept, and one whose id is missing goes.
 */
#include "engine/interface/Rows.h"

#include "engine/core/Scene.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "tests/ui/KitGame.h"

namespace {

struct Fish {
    std::string id, name;
};

TEST(Rows, KeepWhatTheirThingsHave) {
    TestGame game;
    auto& rows = game.root().add_new<ControlLayer>("layer").add_new<Rows>("rows");
    rows.set_row("ui/tidewire/job_row");
    std::string heard;
    const auto show = [&](const std::vector<Fish>& all) {
        rows.show(all, &Fish::id, [](const Fish& fish, Control& row) {
            set_texts(row, {{"Title", fish.name}, {"Claim", "sell"}});
            row.require<Button>("Claim").set_disabled(false);
        });
        game.step();
    };
    const auto titles = [&] {
        std::string all;
        for (Node* row : rows.children()) all += row->require<Label>("Title").text() + " ";
        return all;
    };
    rows.pressed.connect([&](const std::string& id, Button& button) {
        // Written down before show, which removes the row that the button and perhaps the id
        // belong to.
        heard += id + button.text() + " ";
        show({{"a", "eel"}}); // what was pressed goes
    });
    show({{"a", "eel"}, {"b", "cod"}, {"c", "ray"}});
    Control* cod = static_cast<Control*>(rows.child(1));
    cod->require<Button>("Claim").grab_focus();
    show({{"d", "tuna"}, {"c", "ray"}, {"b", "codling"}});
    EXPECT_EQ(titles(), "tuna ray codling ");
    // The same node, though "b" went from the second place to the third and has a new name.
    EXPECT_EQ(rows.child(2), cod);
    EXPECT_TRUE(cod->require<Button>("Claim").has_focus());
    EXPECT_GT(cod->position().y, 2 * 68);
    cod->require<Button>("Claim").press();
    EXPECT_EQ(heard, "bsell ");
    EXPECT_EQ(titles(), "eel ");
}

} // namespace
