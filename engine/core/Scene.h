#pragma once

#include <memory>
#include <string>
#include <vector>

class Content;
class Instance;
class Node;

// A tree of nodes as a text that people edit:
//
//     # The pond behind the shop.
//     Pond: Node3D
//         position = 9.5 1.72 0.7
//         Lamp: Model, model = art/exported/environment/props/lamp, yaw = 30
//         Water: @world/water_body
//             size = 9.8 7.8
//             FishingRegion:
//                 location_tags = starter_pond
//
// Colours and looks may be called by name, as in "style = $card" (NamedLooks).
//
// A line "Name: Class" makes a node; "Name: @path" makes it from another scene; "Name:" alone speaks of a
// node that the other scene already has. Fields follow on lines of their own or, after commas, on the same
// one.
class Scene {
public:
    static std::shared_ptr<const Scene> load(Content& content, const std::string& path);

    // Errors go to the instance's log, with file and line.
    std::unique_ptr<Node> make(Instance& instance) const;

private:
    struct Line {
        int number;
        std::string field, value; // of a field
        std::string name, type;   // of a node
        std::vector<Line> inside;
    };

    void _parse(std::string_view text);
    std::unique_ptr<Node> _make(const Line& line, Instance& instance) const;
    // Between the node and this scene may lie others that it uses.
    void _fill(const Line& line, Node& node, const std::string& type, int scenes_between,
               Instance& instance) const;
    void _report(const Line& line, Instance& instance, const std::string& message) const;

    std::string _path;
    std::vector<Line> _roots;
    std::vector<std::pair<int, std::string>> _errors;
    mutable bool _is_being_made = false;
};
