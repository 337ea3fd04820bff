# The user's hands and eyes, for a program that runs under a window manager. Nothing here waits for a fixed time.

fail() {
    echo "FAILED: $*" >&2
    echo "The active window is \"$(active_name)\"." >&2
    [ -z "${ON_FAILURE:-}" ] || eval "$ON_FAILURE" # to take a picture, for one
    exit 1
}

# await WHAT COMMAND...: repeats the command until it succeeds.
await() {
    local what=$1 until=$((SECONDS + ${PATIENCE:-60}))
    shift
    until "$@" 2> /dev/null; do
        [ $SECONDS -lt $until ] || fail "$what"
        sleep 0.05
    done
}

active_name() {
    xdotool getactivewindow getwindowname 2> /dev/null || true
}

is_active() {
    [[ $(active_name) == $1 ]] && [ "$(xdotool getwindowfocus)" = "$(xdotool getactivewindow)" ]
}

# see PATTERN: the window with such a title has the keys.
see() {
    await "no window \"$1\"" is_active "$1"
}

press() {
    xdotool key --delay 30 "$@"
}

write() {
    xdotool type --delay 30 -- "$1"
}

# enter TEXT...: types each text, and Enter after it.
enter() {
    local text
    for text; do
        [ -z "$text" ] || write "$text"
        press Return
    done
}

# click X Y: in pixels of the active window.
click() {
    xdotool mousemove --window "$(xdotool getactivewindow)" "$1" "$2" click 1
}

# start PROGRAM
start() {
    "$@" &
    program=$!
}

# is_left WINDOW: another one has the keys.
is_left() {
    is_active '?*' && [ "$(xdotool getactivewindow)" != "$1" ]
}

# ends_on KEY
ends_on() {
    ! kill -0 "$program" || { press "$1"; false; }
}

# holds TEXT WORD...
holds() {
    local text=$1 word
    shift
    for word; do
        [[ $text == *"$word"* ]] || fail "\"$word\" is missing in: $text"
    done
}
