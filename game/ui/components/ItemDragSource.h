#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Value.h"
#include "engine/interface/Button.h"

// A button that carries one item from the bag and can be dragged to the hotbar.
//
// What is dragged is {"kind": "bag_item", "item_id": the id as text}.
class ItemDragSource : public Button {
public:
    void setup(std::string item_id, std::string item_name, std::shared_ptr<const Picture> item_icon);
    const std::string& item_id() const { return _item_id; } // empty for nothing

    std::optional<Value> drag_data(Vec2 point) override;

protected:
    const std::shared_ptr<const Picture>& item_icon() const { return _item_icon; }

private:
    std::string _item_id, _item_name;
    std::shared_ptr<const Picture> _item_icon;
};
