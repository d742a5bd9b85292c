# Sourced by play, test and bench: installs what is missing, then offers `build`. What it has to say goes beside
# what they print.
cd -P "$(dirname "${BASH_SOURCE[0]}")/../.." || exit 1

give_up() {
    echo "$1" >&2
    exit 1
}

install_missing_packages() {
    local needed missing as_root=
    needed=$(sed 's/ *#.*//; /^$/d' tools/build/packages.txt | sort)
    missing=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $needed 2>/dev/null |
        sed -n 's/^installed //p' | sort -u | comm -13 - <(echo "$needed") | xargs)
    [ -n "$missing" ] || return
    [ "$(id -u)" = 0 ] || as_root=sudo
    [ -z "$as_root" ] || command -v sudo >/dev/null ||
        give_up "Kelpmoor needs these packages; please ask an administrator to install them: $missing"
    echo "Installing what Kelpmoor needs: $missing"
    { $as_root apt-get update -q &&
        DEBIAN_FRONTEND=noninteractive $as_root apt-get install -q -y --no-install-recommends $missing; } </dev/null ||
        give_up "These packages could not be installed (is there a network?). Please install them: $missing"
} >&2

# Says how far a build is: in a log, where every line stays, less often. Passes on what the compiler says.
tell_progress() {
    local line percent step=10 next=0 again= end=$'\n'
    [ ! -t 1 ] || step=1 again=$'\r\e[K' end=
    while IFS= read -r line; do
        case $line in
        '@'*' Re-'* | '-- '* | 'ninja: no work to do.') ;;
        '@'*)
            percent=${line:1:3}
            [ "$percent" -lt "$next" ] || printf '%s' "${again}Building Kelpmoor: $((percent)) %$end"
            next=$((percent - percent % step + step))
            ;;
        *) printf '%s\n' "$again$line" ;;
        esac
    done
    printf '%s' "$again"
}

# build FOLDER TARGET [cmake options]: configures once in every place, then builds what changed.
build() {
    local folder=build/$1 target=$2
    shift 2
    if [ ! -f "$folder/build.ninja" ] || ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt"; then
        echo "Building Kelpmoor here for the first time, which takes some minutes."
        rm -rf "$folder" # a copy's would build the original
        cmake -G Ninja -S . -B "$folder" "$@" >"$folder.log" 2>&1 || give_up "$(cat "$folder.log")"
    fi
    NINJA_STATUS='@%p ' cmake --build "$folder" --target "$target" -j "${JOBS:-$(nproc)}" 2>&1 | tell_progress
    [ "${PIPESTATUS[0]}" = 0 ] || exit 1
} >&2

[[ $PWD != *[][\"\$\;\#\|\<\>\*\?\\[:cntrl:]]* ]] ||
    give_up "Kelpmoor can't be built below a folder with any of \" \$ ; # | < > * ? [ ] \\ in its name. Please rename $PWD"
mkdir -p build 2>/dev/null
[ -z "$(find build ! -type l ! -writable -print -quit 2>&1)" ] ||
    give_up "Somebody else owns some of this folder, so you can't build here. To make it yours: sudo chown -R $(id -un) ${PWD@Q}"
install_missing_packages
