#pragma once

#include "game/network/HostRelay.h"
#include "game/world/WorldTimeService.h"

struct WorldTimeSnapshot : HostSnapshot {
    double time_hours = 0;

    static void describe(Entries<WorldTimeSnapshot>& entries) {
        describe_host(entries);
        entries.add("time_hours", &WorldTimeSnapshot::time_hours);
        entries.must([](const WorldTimeSnapshot& snapshot) {
            return WorldTimeService::is_valid_hour(snapshot.time_hours);
        });
    }
};

// Sets everybody's clock by the host's. That runs on from the hour at which his own world was left; those who
// visit him find theirs as it was.
class NetworkWorldTimeService : public HostRelay<WorldTimeSnapshot> {
public:
    static constexpr double SYNC_INTERVAL_SECONDS = 5;

    NetworkWorldTimeService(NetworkSession& session, WorldTimeService& world_time);

private:
    std::optional<WorldTimeSnapshot> observe() const override;
    bool follow(const WorldTimeSnapshot& snapshot) override;
    void begin_hosting(const std::string& session_id) override;
    void begin_following(bool is_told) override;
    void end() override;

    WorldTimeService& _clock;
};
