// Private to the platform. The one rule for what is typed:
//
// Keys are one stream. Each waits until the one before it has had its whole effect: the input method has written what
// it makes of it, its handlers have returned or are waiting for the user, and the window that they have brought forward
// has got the keys. Then it goes to the window that has them by now, whatever stood there when it was typed. So all
// ends as if it had been typed slowly, however long the program stood still, and a window that a key has closed gets
// none of those behind it.
//
// Only a message that nobody has called takes nothing that was typed before it: all that is dropped, and so is the rest
// of the word, since nobody stops typing at once. A question can be
// answered ahead with Enter, Escape or Space right behind the command that asks it; if another key comes first, it was
// not expected, and counts as such a message.
//
// While long work only breathes, the stream rests, except for the key that ends the work: Escape, or Enter on its
// button.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QMouseEvent>
#include <QPointer>
#include <QWidget>

#include <xcb/xcb.h>

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>

class KeyQueue final : public QObject, public QAbstractNativeEventFilter {
public:
    using Stroke = xcb_key_press_event_t;

    // Call it before the application is made, which is when the input method reads its settings.
    static void prepare();
    static std::unique_ptr<KeyQueue> onX11(); // Elsewhere there is none.

    // Qt takes keys from the server only, so a key whose turn has come is sent there, and comes back.
    explicit KeyQueue(std::function<void(const Stroke &)> sendToServer, xcb_atom_t closeRequest = XCB_NONE);
    ~KeyQueue() override;

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

    // Clicks and the wheel must not overtake the keys either. True: it comes again when they have had their effect.
    static bool keepsBack(QWidget &, const QSinglePointEvent &);

    static void noteEffect(); // The last key has come to the program, or the text that the input method has made of it.
    static bool hasSwitchedMethod();                                // It was the last key that did.
    static bool isRepeating();                                      // The key that was let go is held, and comes again.
    static std::unique_ptr<QKeyEvent> completed(const QKeyEvent &); // with the place and time that it had

    bool repeat(); // The last key comes again, before all that wait.
    bool isIdle() const { return state == State::Idle && clicks.empty(); }

private:
    struct Click {
        QPointer<QWidget> widget;
        std::unique_ptr<QSinglePointEvent> event;
    };
    enum class State { Idle, Delivering, Fetching };

    bool isCloseRequest(const Stroke &) const;
    bool isTurn();
    bool isEffectMissing();
    bool isRepeat(const Stroke &) const;
    bool isHeldFromElsewhere(const Stroke &) const;
    bool bringStopForward();
    void dropUnforeseen();
    bool continuesWord(const Stroke &) const;
    void noteDelivery(const Stroke &);
    void fetchSoon();
    void fetchNext();
    bool isClickNext() const;
    void deliverClick();

    const std::function<void(const Stroke &)> send;
    const xcb_atom_t closeRequest;
    std::deque<Stroke> waiting;
    std::deque<Click> clicks;
    QPointer<QWidget> pressedLast; // by a click that had waited, until the mouse is up to date again
    State state = State::Idle;
    Stroke lastRelease = {};
    std::optional<xcb_timestamp_t> lastElsewhere; // That key was typed into another window than a message.
    bool isDropping = false;
    std::map<xcb_keycode_t, xcb_window_t> pressedIn; // where each key went down
    xcb_window_t awaited = XCB_NONE;                 // the window that has not got the keys yet
    double waited = -1, lookedAt = 0;                // seconds for which the program has looked for it
    int looksForEffect = 0;                          // So often it looks again whether the last key has had its effect.
    std::optional<Stroke> delivered;                 // the last key that was pressed
    bool isUnderway = false;                         // Qt has it, perhaps behind a click that came later.
};
