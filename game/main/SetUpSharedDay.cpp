/*
 * Adds the services that share the time, the weather and the jobs with the session, and lets the
 * jobs follow it.
 */
#include "game/jobs/PlayerJobService.h"
#include "game/main/SetUp.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/world/NetworkJobService.h"
#include "game/network/world/NetworkWorldTimeService.h"
#include "game/network/world/NetworkWorldWeatherService.h"

// Each hears of a new game in this order.
void set_up_shared_day(const GameParts& game) {
    game.add<NetworkWorldTimeService>(game.session, game.time);
    game.add<NetworkWorldWeatherService>(game.session, game.weather);
    // is_host is asked anew whenever a game begins or ends, so the same listener does for both.
    for (Signal<>* change : {&game.session.game_begun, &game.session.game_over})
        change->connect(&game.jobs, [game] { game.jobs.follow_session(game.session.is_host()); });
    game.add<NetworkJobService>(game.session, game.jobs);
}
