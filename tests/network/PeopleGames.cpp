/*
 * Adds to a session game the stores and services with which its player changes name and look and
 * sees the others. Their signals become lines of text in heard, so a test can compare answers in
 * the order in which they came.
 */
#include "tests/network/PeopleGames.h"

Person::Person(SessionGame& game)
    : game(game),
      appearance(make_store<PlayerAppearanceStore>(game.instance, game.data_root, "player_appearance")),
      relationships(
          make_store<PlayerRelationshipStore>(game.instance, game.data_root, "player_relationships")),
      profiles(game.instance.root().add_new<NetworkProfileService>(
          "NetworkProfileService", game.session, game.profile, appearance, game.spawn_service)),
      list(game.instance.root().add_new<NetworkPlayerListService>(
          "NetworkPlayerListService",
          NetworkPlayerListService::Collaborators{.session = game.session,
                                                  .relationships = relationships,
                                                  .host_bans = game.host_bans,
                                                  .known_players = game.known_players,
                                                  .spawn_service = game.spawn_service})) {
    // The callbacks keep this, so a Person must stay where it was built; PeopleGames therefore
    // holds them by pointer.
    const auto report = [this](bool success, const std::string& message) {
        heard.push_back((success ? "yes: " : "no: ") + message);
    };
    profiles.apply_finished.connect(report);
    list.moderation_finished.connect(report);
    profiles.conflict_result.connect([this](const NetworkProfileService::NameAnswer& check) {
        std::string line = check.has_conflict ? "taken:" : "free";
        // Suggestions "Ann 2" and "Ann 3" give "taken: Ann 2, Ann 3,", with a comma after the last
        // one too.
        for (const std::string& name : check.suggestions) line += " " + name + ",";
        heard.push_back(line);
    });
}

Dictionary Person::look(std::string_view tail) const {
    Dictionary look = game.session.looks().default_snapshot();
    look.set("tail", tail);
    return look;
}

// Gives a copy of the first entry with that name, or a default entry if there is none.
PlayerListEntry Person::row(std::string_view name) {
    for (const PlayerListEntry& entry : list.get_entries())
        if (entry.display_name == name) return entry;
    return {};
}
