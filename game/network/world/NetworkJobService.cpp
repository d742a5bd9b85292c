/*
 * Passes the host's job board on to the other players: a change of the board triggers tell_all,
 * observe packs the board into a snapshot, and follow hands a received one to the job service,
 * whose verdict it returns.
 */
#include "game/network/world/NetworkJobService.h"

#include "game/jobs/PlayerJobService.h"

NetworkJobService::NetworkJobService(NetworkSession& session, PlayerJobService& jobs)
    : HostRelay({.receive = Call::RECEIVE_JOB_BOARD, .capability = NetworkProtocol::JOBS_CAPABILITY},
                session),
      _jobs(jobs) {
    jobs.board_changed.connect(this, &NetworkJobService::tell_all);
}

std::optional<JobBoardSnapshot> NetworkJobService::observe() const {
    JobBoardSnapshot snapshot;
    snapshot.board = _jobs.get_host_board_network_data();
    // An empty board yields no snapshot, so there is nothing to tell until jobs exist.
    return snapshot.board.to_dictionary()->empty() ? std::nullopt : std::optional(snapshot);
}

bool NetworkJobService::follow(const JobBoardSnapshot& snapshot) {
    return _jobs.apply_remote_board(snapshot.board);
}
