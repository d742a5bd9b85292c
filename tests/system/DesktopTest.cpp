/*
 * Checks that opening a folder fails when PATH has no program for it, and that otherwise the path
 * arrives as one argument, untouched by any shell.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "engine/system/Desktop.h"
#include "engine/system/Files.h"
#include "tests/TestFolder.h"

namespace {

TEST(Desktop, HandsTheFolderOverAsOneArgument) {
    const TestFolder folder;
    const Files files;
    const std::string path = ::getenv("PATH");
    ::setenv("PATH", folder.path().c_str(), 1);
    EXPECT_FALSE(Desktop::open_folder("/tmp"));

    // The answer is moved into place when complete, so the loop below cannot read half of it. mv
    // needs its full path, as PATH holds only this folder.
    files.write(folder / "xdg-open",
                "#!/bin/sh\nprintf '%s' \"$#$1\" >\"$0.new\"\n/bin/mv \"$0.new\" \"$0.told\"\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    EXPECT_TRUE(Desktop::open_folder("/tmp/$(rm x); \"y\" z"));
    ::setenv("PATH", path.c_str(), 1);
    // The script may still be running when open_folder() returns; it gets about 5 s.
    for (int i = 0; i < 500 && !files.exists(folder / "xdg-open.told"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(files.read(folder / "xdg-open.told"), "1/tmp/$(rm x); \"y\" z");
}

} // namespace
