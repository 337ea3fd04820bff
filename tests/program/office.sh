# A new office: an empty home, a desktop, and the first start of the program.

export LC_ALL=C.UTF-8
export TZ=Asia/Tokyo # Elsewhere the program asks about the date for some hours of each day.
unset QT_QPA_PLATFORM
export BRISK_HOME=$(mktemp -d)
export XDG_RUNTIME_DIR=$BRISK_HOME
export ASAN_OPTIONS=detect_leaks=0 # The system's libraries leave some behind at the end.
c=$BRISK_HOME/drives/c
data=$c/EST/Data

# The settings window's buttons have no keys of their own.
company=(82 28) printer=(247 28) back=(357 28) backup=(27 385) network=(82 385) ok=(210 329) pdf_for_mail=(187 117)
code=(400 240) # in the sign-in

start_desktop() {
    openbox ${desktop_settings:+--config-file "$desktop_settings"} --startup "touch $BRISK_HOME/desktop" \
        > /dev/null 2>&1 &
    await "no window manager" test -e "$BRISK_HOME/desktop"
}

register_member() {
    see 'クイロンデータディスク設定'; press Return
    see 'Quillon brisk'; press u
    see '各種構成'; click "${network[@]}"
    see 'ネットワーク'; press Return
    see '*ディスク変更*'; press alt+s Return
    see 'Quillon'; press Return
    see '*ネットワーク設定*'; enter yamada 1234
    await "no member is stored" grep -q yamada "$data/Member.dt"
    click "${ok[@]}"
    see '各種構成'
}

set_up_printer() {
    click "${printer[@]}"
    see '*プリンタ設定*'; click "${ok[@]}"
    see '各種構成'; click "${back[@]}"
    see 'Quillon brisk'
}

# type_line NAME QUANTITY [PRICE]: the first Enter ends the reading, and "ko" is the unit 個.
type_line() {
    enter "$1" '' ''
    write ko
    enter "${@:2}"
}

estimate='見積書 1\[yamadatei\]'

begin_estimate() {
    press e
    see '消費税'; press Return # 10 %
    see '見積書一覧*'; press alt+f n
    see '見積書作成'; press Return
    see '見積書新規'; press Return
    see '見積書 1'; enter yamadatei
}

copy_as_bill() {
    press alt+e c
    see '見積書複写'; press alt+f Down Return
    see '複写'; press Return
    see '見積書一覧*'; press alt+f r
    see 'Quillon brisk'
}

# on_bill NUMBER
on_bill() {
    see '請求書一覧*'; press Home
    local below
    for ((below = 1; below < $1; ++below)); do press Down; done
    press F2
    see "請求書 $1*"; press alt+v f
}

# amount ROW TEXT: on the open bill's cover
amount() {
    local row
    press alt+v f
    for ((row = 0; row < 8 + $1; ++row)); do press Down; done
    enter "$2"
}

claim() {
    amount 2 "$1" # 今回請求
}

receive() {
    amount 1 "$1" # 既入金額
}

# shown FILE: a document or a list, as JSON.
shown() {
    QT_QPA_PLATFORM=offscreen "$show_tool" "C:\\EST\\Data\\${1//\//\\}" | tr -d ' \n'
}
