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
    "${as_root[@]}" apt-get update -q >/dev/null || true # one source that fails need not be the one that has them
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -qy --no-install-recommends "${missing[@]}" >/dev/null && return
    echo "That failed. Install them as root, then start again: apt-get install --no-install-recommends ${missing[*]}" >&2
    exit 1
}

# Runs a command that has something to say only when it fails.
quietly() {
    local log
    log=$(mktemp)
    "$@" >"$log" 2>&1 || { grep -vE '^(\[[0-9]+/[0-9]+\]|-- )' "$log" | head -100 >&2; rm -f "$log"; exit 1; }
    rm -f "$log"
}

# By its full name ninja takes the list of steps as it is. It would renew any other first, and then count nothing.
renewed_ninja() { ninja -C "$folder" -f "$folder/build.ninja" "$@"; }

# What a build still has to do, in seconds of one processor: seconds_left [targets ...]
seconds_left() {
    local each=6 baking=0 files
    ! grep -q '^RACER_SANITIZE:BOOL=ON' "$folder/CMakeCache.txt" || each=10
    [ -f "$folder/assets.pack" ] || baking=110
    files=$(renewed_ninja -n "$@" | grep -c 'Building CXX' || true)
    echo $((files * each + baking))
}

# CMake cannot work below every name.
check_name() {
    local refused=$'"#$;\\<>|\n' LC_ALL=C # a name may be of any encoding
    [[ $root =~ ^([^][$refused]|\[[^][$refused]*\])*$ ]] && return
    echo "Nothing can be built in a folder with \" # \$ ; \\ < > | or a single [ or ] in its name. Rename it: $root" >&2
    exit 1
}

# build_game FOLDER [cmake options ...] -- [targets ...]
build_game() {
    local folder=$root/$1 options=()
    shift
    while [ $# -gt 0 ] && [ "$1" != -- ]; do options+=("$1"); shift; done
    shift || true
    check_name
    mkdir -p "$folder"
    build_alone "$@" 9>"$folder/.lock" # held by all that this build starts, and by nobody after them
}

build_alone() {
    flock -n 9 || { echo "Another build is running. Waiting for it."; flock 9; }
    local configured
    configured=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    if [ -n "$configured" ] && ! [ "$configured" -ef "$root" ]; then # the project's folder was moved or copied
        find "$folder" -mindepth 1 -maxdepth 1 ! -name .lock -exec rm -rf {} +
    fi
    install_packages 9>&-
    if [ -f "$folder/build.ninja" ]; then
        quietly ninja -C "$folder" build.ninja # sources may have come or gone
    else
        echo "Preparing the build."
        quietly cmake -S "$root" -B "$folder" -G Ninja "${options[@]}"
    fi
    local seconds
    seconds=$(($(seconds_left "$@") / $(nproc)))
    if [ $seconds -gt 90 ]; then echo "Building: about $(((seconds + 59) / 60)) minutes."
    elif [ $seconds -gt 4 ]; then echo "Building: about $seconds seconds."
    fi
    if [ -t 1 ]; then
        local quiet=(--quiet)
        [ $seconds -le 4 ] || quiet=() # a line that counts the steps
        renewed_ninja "${quiet[@]}" "$@"
    else
        quietly renewed_ninja "$@"
    fi
}
