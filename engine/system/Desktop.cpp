#include "engine/system/Desktop.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Desktop {

bool open_folder(const std::filesystem::path& folder) {
    // The pipe closes by itself when the other program starts, and carries a byte when it doesn't.
    int failure[2];
    if (::pipe2(failure, O_CLOEXEC) != 0) return false;
    const std::string path = folder.string();
    const pid_t child = ::fork();
    if (child == 0) {
        // A grandchild belongs to nobody here, so the game never has to wait for its end.
        ::setsid();
        const pid_t grandchild = ::fork();
        if (grandchild > 0) ::_exit(0);
        if (grandchild == 0) ::execlp("xdg-open", "xdg-open", path.c_str(), static_cast<char*>(nullptr));
        [[maybe_unused]] const ssize_t told = ::write(failure[1], "", 1);
        ::_exit(1);
    }
    ::close(failure[1]);
    if (child > 0) ::waitpid(child, nullptr, 0);
    char byte;
    ssize_t count = child > 0 ? 0 : 1;
    while (child > 0 && (count = ::read(failure[0], &byte, 1)) < 0 && errno == EINTR) {
    }
    ::close(failure[0]);
    return count == 0;
}

void end_with_terminal() {
    // Whoever started it to outlive the terminal has it ignore this already.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

void end_with_display(SDL_Window* window) {
    // Both end the program at once unless they are told otherwise.
    ::XSetIOErrorHandler([](Display*) {
        SDL_Event end{.type = SDL_QUIT};
        return SDL_PushEvent(&end);
    });
    SDL_SysWMinfo about;
    SDL_VERSION(&about.version);
    if (SDL_GetWindowWMInfo(window, &about) && about.subsystem == SDL_SYSWM_X11)
        ::XSetIOErrorExitHandler(
            about.info.x11.display, [](Display*, void*) {}, nullptr);
}

void end_within(int seconds) { ::alarm(unsigned(seconds)); }

std::optional<int> keyboard_layout(const SDL_Event& event) {
    if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return {};
    const XEvent& happened = event.syswm.msg->msg.x11.event;
    if (happened.type != KeyPress && happened.type != KeyRelease) return {};
    return happened.xkey.state >> 13 & 3;
}

} // namespace Desktop
