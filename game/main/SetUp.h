#pragma once

#include <functional>

#include "game/main/GameParts.h"

// The game is put together subject by subject, in this order. Each function hands its parts what they work
// with and lets them hear of each other; who hears of something first was connected first.

void set_up_settings(const GameParts& game); // as the player wants it, from the first picture on
// Where the player's data lies. The first time he is asked, and nothing else goes on until he has answered.
void find_data_folder(const GameParts& game, std::function<void()> found);
void set_up_data_folder(const GameParts& game); // where each store keeps its file
void set_up_belongings(const GameParts& game);  // what the player owns and earns, and what saves it
void set_up_world(const GameParts& game);       // the island with its hours, weather and sounds
void set_up_session(const GameParts& game);     // who plays here, and under which name and look
void set_up_trade(const GameParts& game);       // what players sell, buy, use and show each other
void set_up_drawing(const GameParts& game);     // on the ground, together
void set_up_words(const GameParts& game);       // what they say and write to each other
void set_up_fishing(const GameParts& game);
void set_up_shared_day(const GameParts& game); // the host's time, weather and jobs are everybody's
void set_up_rescue(const GameParts& game);     // from the water
void set_up_screens(const GameParts& game);
void set_up_player_menu(const GameParts& game); // with each of its pages
void set_up_flow(const GameParts& game);        // from the title into a game, into the shop, and back
