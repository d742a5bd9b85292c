#pragma once

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/Random.h"
#include "engine/system/Files.h"

// Does the same work again and again: first its first step with files fails, then its second, until none did.
// Each time it is prepared before and checked after. Answers with the number of steps.
inline int fail_each_step(Files& files, const std::function<void()>& prepare,
                          const std::function<void()>& work, const std::function<void(int step)>& check) {
    for (int failing = 0;; ++failing) {
        prepare();
        int step = 0;
        files.fails = [&](Files::Step, const Files::Path&) { return step++ == failing; };
        work();
        files.fails = nullptr;
        check(failing);
        if (step <= failing) return step;
    }
}

// The same, but there the whole program ends, as when somebody kills it. The work is done by a child process.
inline int end_at_each_step(Files& files, const std::function<void()>& prepare,
                            const std::function<void()>& work, const std::function<void(int step)>& check) {
    constexpr int FINISHED = 7;
    for (int last = 0;; ++last) {
        prepare();
        const pid_t child = ::fork();
        if (child == 0) {
            ::alarm(20);
            int step = 0;
            files.fails = [&](Files::Step, const Files::Path&) {
                if (step++ == last) ::_exit(0);
                return false;
            };
            work();
            ::_exit(FINISHED);
        }
        int status = 0;
        ::waitpid(child, &status, 0);
        check(last);
        if (!WIFEXITED(status) || WEXITSTATUS(status) == FINISHED) return last;
    }
}

// Somebody kills the program at any moment while it does the same work again and again. A child process does
// it, and has done it at least once. False when it never came so far.
inline bool kill_at_any_moment(Random& random, const std::function<void()>& work) {
    int news[2];
    if (::pipe(news) != 0) return false;
    const pid_t child = ::fork();
    if (child == 0) {
        ::alarm(20);
        work();
        if (::write(news[1], "", 1) != 1) ::_exit(1);
        for (;;) work();
    }
    ::close(news[1]);
    char once;
    const bool has_worked = ::read(news[0], &once, 1) == 1;
    ::close(news[0]);
    ::usleep(useconds_t(random.integer(0, 2000)));
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    return has_worked;
}
