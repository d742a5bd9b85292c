#pragma once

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
