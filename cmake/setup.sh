# Sourced by ./run, ./test and ./bench: installs what is missing, then configures and builds.

names_in() {
    grep -hv -e '^#' -e '^$' "$@"
}

as_root() {
    if [ "$(id -u)" -eq 0 ]; then
        sh -c "$1"
    elif command -v sudo > /dev/null; then
        sudo sh -c "$1"
    else
        su - -c "$1"                        # Debian leaves sudo out where root has a password
    fi
}

# install_packages LIST...
install_packages() {
    local missing=() name
    for name in $(names_in "$@"); do
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    as_root "apt-get update -q && DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends ${missing[*]}"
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
            apt-get download -qq "$name" 2> /dev/null || { as_root "apt-get update -q" && apt-get download -qq "$name"; }
            dpkg-deb -x "$name"_*.deb "$name.part"
            mv "$name.part" "$name"
            rm "$name"_*.deb
        )
    done
}

# build PRESET [TARGET...]
build() {
    local preset=$1; shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" > /dev/null
    cmake --build "build/$preset" ${1:+--target "$@"}
}
