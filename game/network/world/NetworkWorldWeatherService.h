/*
 * Declares the weather snapshot with the limits it must meet on the wire, and the relay that sends
 * and applies it. The host produces snapshots through observe, others take them in through follow,
 * and the three session hooks switch between the two roles.
 */
#pragma once

#include "game/network/HostRelay.h"
#include "game/world/WorldWeatherService.h"

struct WorldWeatherSnapshot : HostSnapshot {
    // Thirty minutes. The weather service must not let a spell run longer, or its snapshot falls
    // outside the described range.
    static constexpr double MAX_REMAINING_SECONDS = 1800;
    WorldWeatherService::Weather weather = WorldWeatherService::DEFAULT_WEATHER;
    double seconds_remaining = 0;

    static void describe(Entries<WorldWeatherSnapshot>& entries) {
        describe_host(entries);
        // The range runs from the first to the last weather in the enumeration; one added after
        // FOGGY needs this bound moved.
        entries.add("weather", &WorldWeatherSnapshot::weather, WorldWeatherService::SUNNY,
                    WorldWeatherService::FOGGY);
        entries.add("seconds_remaining", &WorldWeatherSnapshot::seconds_remaining, 0, MAX_REMAINING_SECONDS);
    }
};

// Brings the host's weather to everybody. That is his own world's; those who visit him find theirs as it was.
class NetworkWorldWeatherService : public HostRelay<WorldWeatherSnapshot> {
public:
    static constexpr double SYNC_INTERVAL_SECONDS = 15;

    NetworkWorldWeatherService(NetworkSession& session, WorldWeatherService& world_weather);

private:
    std::optional<WorldWeatherSnapshot> observe() const override;
    bool follow(const WorldWeatherSnapshot& snapshot) override;
    void begin_hosting(const std::string& session_id) override;
    void begin_following(bool is_told) override;
    void end() override;

    // Held by reference, so the weather service must outlive the relay.
    WorldWeatherService& _weather;
};
