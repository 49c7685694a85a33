# Shared by ./play and ./test: sourced, not run. Installs what is missing, then configures and builds.
# Quiet when there is nothing to do.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

# Those of packages.txt, and the ones named.
install_packages() {
    local missing=()
    local installed
    installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' 2>/dev/null | awk '$2 == "installed" { print $1 }' | sort -u)
    while read -r package; do
        [ -z "$package" ] || grep -qxF "$package" <<<"$installed" || missing+=("$package")
    done < <(cat "$root/packages.txt"; printf '%s\n' "$@")
    [ ${#missing[@]} -eq 0 ] && return
    if ! command -v apt-get >/dev/null; then
        echo "These packages are needed and there is no apt-get to install them: ${missing[*]}" >&2
        exit 1
    fi
    echo "Installing: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -q >/dev/null &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends "${missing[@]}" >/dev/null && return
    echo "That failed. Install them as root, then start again: apt-get install --no-install-recommends ${missing[*]}" >&2
    exit 1
}

# Says at once that there is much to compile, and about how long that takes: 2 s of one processor for each file.
announce() {
    local seconds=$(($1 * 2 / $(nproc)))
    if [ $seconds -gt 90 ]; then echo "Building the game: about $(((seconds + 59) / 60)) minutes."
    elif [ $seconds -gt 4 ]; then echo "Building what changed: about $seconds seconds."
    fi
}

# How many files a build would compile: all of them at first, later those that read something newer than the last build.
count_outdated() {
    cd "$root"
    if [ ! -f "$1/.ninja_log" ]; then
        find src tools -name '*.cpp' | wc -l
        return
    fi
    local changed
    changed=$(find src tools -name '*.[ch]*' -newer "$1/.ninja_log")
    [ -n "$changed" ] || { echo 0; return; }
    ninja -C "$1" -t deps | awk -v root="$root/" '
        NR == FNR { changed[$0]; next }
        /^[^ ]/ { counted = 0; next }
        { sub(/^ +/, ""); sub(/^(\.\.\/)+/, ""); if (index($0, root) == 1) $0 = substr($0, length(root) + 1) }
        !counted && $0 in changed { counted = 1; ++count }
        END { print count + 0 }' <(echo "$changed") -
}

# build_game FOLDER [cmake options ...] -- [targets ...]
build_game() {
    local folder=$root/$1 options=()
    shift
    while [ $# -gt 0 ] && [ "$1" != -- ]; do options+=("$1"); shift; done
    shift || true
    local configured files
    configured=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    [ -z "$configured" ] || [ "$configured" -ef "$root" ] || rm -rf "$folder" # the project's folder was moved or copied
    files=$(count_outdated "$folder")
    announce "$files"
    install_packages
    if [ ! -f "$folder/build.ninja" ]; then
        cmake -S "$root" -B "$folder" -G Ninja "${options[@]}" >"$folder.log" 2>&1 || { cat "$folder.log" >&2; exit 1; }
        rm -f "$folder.log"
    fi
    if [ -t 1 ]; then
        local quiet=(--quiet)
        [ "$files" -lt 5 ] || quiet=() # a line that counts the steps
        ninja -C "$folder" "${quiet[@]}" "$@"
    else
        local log
        log=$(mktemp)
        ninja -C "$folder" "$@" >"$log" 2>&1 || { grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | head -100 >&2; rm -f "$log"; exit 1; }
        rm -f "$log"
    fi
}
