#pragma once

#include "engine/interface/Control.h"

// Puts its children one after another; what is spare goes to those that grow.
class Stack : public Control {
public:
    static void describe(Fields& fields);

    float gap() const { return _gap; }
    void set_gap(float gap);

protected:
    explicit Stack(int axis) : _axis(axis) { set_pointer(Pointer::IGNORE); }
    Vec2 content_minimum_size() const override;
    bool arranges_children() const override { return true; }
    void arrange_children() override;

private:
    int _axis; // 0 across, 1 down
    float _gap = 8;
    Align _along = Align::BEGIN; // where the children stand when none of them grows
};

class Row : public Stack {
public:
    Row() : Stack(0) {}
};

class Column : public Stack {
public:
    Column() : Stack(1) {}
};

// Fills rows from the left, and begins another when the next child does not fit. A child that grows takes a
// whole row.
class Flow : public Control {
public:
    Flow() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);
    void set_gap(Vec2 gap);

protected:
    Vec2 content_minimum_size() const override;
    bool arranges_children() const override { return true; }
    void arrange_children() override;
    void on_resized() override { minimum_size_changed(); }

private:
    float _arrange(bool places) const; // the height that is needed

    Vec2 _gap{8, 8};
};

// So many columns, each as wide as its widest child.
class Grid : public Control {
public:
    Grid() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);
    void set_columns(int columns);
    void set_gap(Vec2 gap);

protected:
    Vec2 content_minimum_size() const override;
    bool arranges_children() const override { return true; }
    void arrange_children() override;

private:
    struct Tracks {
        std::vector<float> widths, heights;
    };
    Tracks _measure() const;

    int _columns = 2;
    Vec2 _gap{8, 8};
};
