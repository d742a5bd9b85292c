#pragma once

#include <filesystem>

// The folders that the operating system gives a program.
namespace Folders {

std::filesystem::path of_program();
// Where this user's programs keep what belongs to this device; not made yet.
std::filesystem::path private_data(const char* program_name);
// Empty when the user has none.
std::filesystem::path documents();

} // namespace Folders
