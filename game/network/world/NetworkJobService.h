#pragma once

#include "game/network/HostRelay.h"

class PlayerJobService;

struct JobBoardSnapshot : HostSnapshot {
    Value board; // as PlayerJobService gives and takes it

    static void describe(Entries<JobBoardSnapshot>& entries) {
        describe_host(entries);
        entries.add("board", &JobBoardSnapshot::board);
    }
};

// Brings the host's jobs of the day to everybody.
class NetworkJobService : public HostRelay<JobBoardSnapshot> {
public:
    NetworkJobService(NetworkSession& session, PlayerJobService& jobs);

private:
    std::optional<JobBoardSnapshot> observe() const override;
    bool follow(const JobBoardSnapshot& snapshot) override;

    PlayerJobService& _jobs;
};
