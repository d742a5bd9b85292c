# Sourced by play, test and bench: installs what is missing, then offers `build`.
cd "$(dirname "${BASH_SOURCE[0]}")/../.." || exit 1

packages=$(sed 's/#.*//' tools/build/packages.txt | xargs)
stamp=build/installed-$(cksum tools/build/packages.txt | cut -d' ' -f1)

install_missing_packages() {
    local missing
    missing=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' $packages 2>/dev/null |
        awk '$2 == "installed" { print $1 }' | sort -u | comm -13 - <(tr ' ' '\n' <<<"$packages" | sort -u) | xargs)
    if [ -n "$missing" ]; then
        local as_root=
        [ "$(id -u)" = 0 ] || as_root=sudo
        if [ -n "$as_root" ] && ! command -v sudo >/dev/null; then
            echo "Kelpmoor needs these packages; please ask an administrator to install them: $missing" >&2
            exit 1
        fi
        echo "Installing what Kelpmoor needs: $missing"
        if ! { $as_root apt-get update -q &&
            DEBIAN_FRONTEND=noninteractive $as_root apt-get install -q -y --no-install-recommends $missing; } </dev/null; then
            echo "These packages could not be installed (is there a network?). Please install them: $missing" >&2
            exit 1
        fi
    fi
    mkdir -p build && touch "$stamp"
}

# build FOLDER TARGET [cmake options]: configures once, then builds what changed.
build() {
    local folder=build/$1 target=$2
    shift 2
    if [ ! -f "$folder/build.ninja" ]; then
        cmake -G Ninja -S . -B "$folder" "$@" >"$folder.log" 2>&1 || { cat "$folder.log" >&2; exit 1; }
    fi
    cmake --build "$folder" --target "$target" -j "${JOBS:-$(nproc)}" -- --quiet || exit 1
}

[ -f "$stamp" ] || install_missing_packages
