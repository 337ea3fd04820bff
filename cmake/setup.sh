# Sourced by ./run, ./test and ./bench: installs what is missing, then configures and builds.

install_packages() {
    local missing=() name
    while read -r name; do
        case $name in ''|'#'*) continue ;; esac
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
    done < packages.txt
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local install="apt-get update -q && DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends ${missing[*]}"
    if [ "$(id -u)" -eq 0 ]; then
        sh -c "$install"
    elif command -v sudo > /dev/null; then
        sudo sh -c "$install"
    else
        su - -c "$install"                  # Debian leaves sudo out where root has a password
    fi
}

# build PRESET [TARGET...]
build() {
    local preset=$1; shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" > /dev/null
    cmake --build "build/$preset" ${1:+--target "$@"}
}
