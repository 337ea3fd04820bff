# Sourced by ./run, ./test, ./bench and ./format: installs what is missing, then configures and builds. Each step is one
# line on the screen; what the tools say about it stands in the log.
log=build/log.txt

names_in() {
    grep -hv -e '^#' -e '^$' "$@"
}

# failed WHAT: shows the first error, or else the log's end, and gives up.
failed() {
    grep -A 30 -m 1 '^FAILED' "$log" >&2 || tail -n 30 "$log" >&2
    printf '\n%s failed. Everything that was said stands in %s.\n' "$1" "$log" >&2
    exit 1
}

is_installed() {
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$1" 2> /dev/null)" = installed ]
}

may_sudo() {
    command -v sudo > /dev/null || return
    sudo -n true 2> /dev/null || { id -nG | grep -qwE 'sudo|admin|wheel' && sudo -v -p 'Your own password: '; }
}

# Debian gives the rights either to the first user or, where the installer was told a root password, to root alone.
as_root() {
    if [ "$(id -u)" -eq 0 ]; then
        sh -c "$1"
    elif may_sudo; then
        sudo sh -c "$1"
    else
        echo "The password of root (not your own):"
        su - -c "$1"
    fi
}

# install_packages LIST...: "one | other" in a list takes the first that this release of Debian has.
install_packages() {
    local missing='' line name
    while read -r line; do
        for name in ${line//|/ }; do
            ! is_installed "$name" || continue 2
        done
        missing+=" \$(for p in ${line//|/ }; do apt-cache show \$p > /dev/null 2>&1 && echo \$p && break; done)"
    done < <(names_in "$@")
    [ -n "$missing" ] || return 0
    mkdir -p build
    : > "$log"                              # else root would own it
    echo "Installing the packages that are missing; this takes a minute or two."
    as_root "{ apt-get update -q && DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing
        } > '$PWD/$log' 2>&1" || failed "Installing"
}

install_test_packages() {
    install_packages packages.txt tests/packages.txt
}

unpack_servers() {
    local name
    mkdir -p build/servers
    for name in $(names_in tests/servers.txt); do
        [ -d "build/servers/$name" ] && continue
        (
            cd build/servers
            apt-get download -qq "$name" 2> /dev/null || { as_root "apt-get update -qq" && apt-get download -qq "$name"; }
            dpkg-deb -x "$name"_*.deb "$name.part"
            mv "$name.part" "$name"
            rm "$name"_*.deb
        )
    done
}

configure() {
    mkdir -p build
    [ -f "build/$1/build.ninja" ] || cmake --preset "$1" > "$log" 2>&1 || failed "Configuring"
}

# On a terminal the compiler's steps are counted in one line.
counted() {
    if [ ! -t 1 ]; then
        tee "$log"
        return
    fi
    local line
    while IFS= read -r line; do
        printf '%s\n' "$line"
        [[ $line != \[* ]] || printf '\r%s ' "${line%% *}" >&2
    done > "$log"
    printf '\r%20s\r' '' >&2
}

# build PRESET [TARGET...]
build() {
    local preset=$1; shift
    configure "$preset"
    cmake --build "build/$preset" ${1:+--target "$@"} 2>&1 | counted || failed "Building"
}
