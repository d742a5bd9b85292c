#pragma once

#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "tests/network/SessionGames.h"

// What a game needs besides its session so that its player can change name and look, and see who is there.
struct Person {
    explicit Person(SessionGame& game);

    // "taken: Ann 2, Ann 3", "free", "yes: Profile saved.", "no: …", in order.
    std::vector<std::string> heard;
    std::vector<std::string> take_heard() { return std::exchange(heard, {}); }
    // The default look with another tail.
    Dictionary look(std::string_view tail) const;
    // The row of the list with this name.
    PlayerListEntry row(std::string_view name);

    SessionGame& game;
    PlayerAppearanceStore& appearance;
    PlayerRelationshipStore& relationships;
    NetworkProfileService& profiles;
    NetworkPlayerListService& list;
};

class PeopleGames : public SessionGames {
public:
    explicit PeopleGames(int count) : SessionGames(count) {
        for (size_t i = 0; i < size(); ++i) people.push_back(std::make_unique<Person>((*this)[i]));
    }
    Person& person(size_t index) { return *people[index]; }

    std::vector<std::unique_ptr<Person>> people;
};

// Something that its host can wipe away.
struct Wall : SessionArtwork {
    int get_canvas_count() const override { return cells > 0 ? 2 : 0; }
    int get_painted_cell_count() const override { return cells; }
    bool clear_session_artwork() override {
        paint(0);
        return true;
    }
    void paint(int count) {
        cells = count;
        session_artwork_changed.emit(get_canvas_count(), cells);
    }
    int cells = 0;
};
