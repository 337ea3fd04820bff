# Sourced by ./run, ./test and ./bench: installs what is missing, then configures and builds.

install_packages() {
    local missing=() name
    while read -r name; do
        case $name in ''|'#'*) continue ;; esac
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
    done < packages.txt
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local root=()
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    "${root[@]}" apt-get update -q
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends "${missing[@]}"
}

# build PRESET [TARGET...]
build() {
    local preset=$1; shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" > /dev/null
    cmake --build "build/$preset" ${1:+--target "$@"}
}
