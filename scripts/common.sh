# Sourced by the other scripts.

# Installs the named Debian packages that are missing. Who is not root is told how.
install_packages() {
    local missing=() package
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        echo "Packages are missing; install them as root: apt-get update && apt-get install -y ${missing[*]}" >&2
        exit 1
    fi
    echo "Installing ${missing[*]}"
    apt-get update -qq
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# Builds targets in a folder, by default all, and tells how far it is.
build() {   # the minutes that one core takes from the beginning, the folder, targets
    local minutes=$(($1 / $(nproc) + 1)) line share said=-1
    shift
    NINJA_STATUS='[%f/%t] ' ninja -C "$@" | while IFS= read -r line; do
        if [[ $line =~ ^\[([0-9]+)/([0-9]+)\]\  ]]; then
            share=$((10 * BASH_REMATCH[1] / BASH_REMATCH[2]))
            [ $said -ge 0 ] || echo "Compiling, which takes up to $minutes minutes"
            [ $share -le $said ] || echo "  $((10 * share)) %"
            said=$share
        elif [[ $line != 'ninja: Entering'* && $line != 'ninja: no work'* ]]; then
            printf '%s\n' "$line"     # a warning or an error
        fi
    done
}
