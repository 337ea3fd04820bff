// A call that fails asks the running procedure what to do before anything unwinds:
//
//     int frmEstimatePick::pickOpen()
//     try {
//         const OnError report;                   // asks the user: again, go on, or leave
//         list = File::input(listPath());         // "again" repeats just this call
//         return list.size();
//     }
//     catch (const Leave &) { return 0; }
//
// A procedure that only computes or calls others needs none of this; it inherits its caller's rule.
#pragma once

#include <functional>
#include <optional>
#include <QString>
#include <source_location>
#include <type_traits>
#include <utility>

// Users see these numbers in the error dialog and in the log, so they never change. errorText() has their texts.
namespace Err {
enum Number : int {
    BadCall = 5,
    Overflow = 6,
    NoMemory = 7,
    BadIndex = 9,
    DivisionByZero = 11,
    WrongType = 13,
    BadFile = 52, // The name is forbidden, or the file is not open.
    NoFile = 53,
    WrongFileMode = 54,
    AlreadyOpen = 55,
    NoData = 56,
    DiskFault = 57,
    FileExists = 58,
    DiskFull = 61,
    PastEnd = 62,
    BadRecord = 63,
    BadFileName = 64,
    NoDrive = 68,
    Locked = 70,   // Another station holds the file, or it is protected against writing.
    NotReady = 71, // The disk or the server does not answer.
    NoAccess = 75,
    NoPath = 76,
    NoObject = 91,
    BadPattern = 93,
    NoElement = 340,
    AlreadyLoaded = 360,
    CannotUnload = 362,
    BadValue = 380,
    ModalOpen = 401,
    NoComponent = 429,
    NoMember = 438,
    BadPicture = 481,
    PrinterFault = 482,
    BadAddress = 35752,
    NoConnection = 35754,
    Cancelled = 35756,
    Refused = 35759,
    NoAnswer = 35761,
    StillBusy = 35764,
};
}

enum class Answer { Leave = 0, Retry = 1, Next = 2, Stop = 3, Report, Throw };

struct Error {
    int number;
    QString text;
    explicit Error(int errorNumber);
    Error(int errorNumber, QString errorText) : number(errorNumber), text(std::move(errorText)) {}
};

// Thrown when the answer was to leave the procedure; its tail catches it.
struct Leave {
    Answer answer;
    ~Leave();
};

[[noreturn]] void fail(int number);
QString errorText(int number);

// The place of the call that failed: the last parameter of each platform call that can fail.
struct At {
    int line;
    const char *file;
    At(int callerLine = __builtin_LINE(), const char *callerFile = __builtin_FILE())
        : line(callerLine), file(callerFile)
    {}
};

// Object and procedure as the error dialog and the log name them.
struct Where {
    QString object, procedure;
    // They stand in where the failing call cannot name its own.
    int line = 0;
    QString file = {};
    Where(const char *objectName, const char *procedureName)
        : object(QString::fromUtf8(objectName)), procedure(QString::fromUtf8(procedureName))
    {}
    explicit Where(const std::source_location &);
};

// What the shell hangs in: shows the error and answers Retry, Next, Leave or Stop.
inline std::function<Answer(const Error &, const Where &, int line)> reportError;

class ErrorFrame {
public:
    ErrorFrame(const ErrorFrame &) = delete;
    ErrorFrame &operator=(const ErrorFrame &) = delete;

    virtual Answer answer(const Error &, int line) const = 0;
    virtual Where where() const = 0;

protected:
    explicit ErrorFrame(const char *function = nullptr);
    ~ErrorFrame();

private:
    friend Answer ask(const Error &, At);
    ErrorFrame *const outer;
    const char *const function; // whose tail must catch the Leave; none for event handlers
    const bool duringLeave;
};

// The rule is an Answer, or a function that gives one: for the error's number, or for the error and its line.
template<class Rule = Answer> class [[nodiscard]] OnError final : ErrorFrame {
public:
    explicit OnError(Rule r = Answer::Report, std::source_location caller = std::source_location::current())
        : ErrorFrame(caller.function_name()), rule(std::move(r)), place(caller)
    {}
    OnError(Rule r, Where named) : rule(std::move(r)), name(std::move(named)) {}

private:
    Answer answer(const Error &error, [[maybe_unused]] int line) const override
    {
        if constexpr (std::is_same_v<Rule, Answer>)
            return rule;
        else if constexpr (std::is_invocable_v<const Rule &, const Error &, int>)
            return rule(error, line);
        else
            return rule(error.number);
    }
    Where where() const override { return name ? *name : Where(place); }

    Rule rule;
    std::source_location place;
    std::optional<Where> name;
};

// Asks the innermost rule. Returns Retry or Next; any other answer unwinds.
// Where no procedure has a rule the Error itself is thrown.
Answer ask(const Error &, At);

// Wraps a platform call: the work inside uses only calls that throw an Error.
template<class F> auto resumable(At at, F work) -> std::invoke_result_t<F>
{
    for (;;) {
        try {
            return work();
        }
        catch (const Error &error) {
            if (ask(error, at) == Answer::Next)
                return std::invoke_result_t<F>();
        }
    }
}

// Whether something holds that must: if not, that is an error, and false where the procedure goes on.
bool ensure(bool holds, int error, At);

// Several calls that must be repeated together.
template<class F> auto step(F work, At at = {}) -> std::invoke_result_t<F>
{
    return resumable(at, [&] {
        const OnError inner{Answer::Throw};
        return work();
    });
}

// For branching on the spot: 0 when the work succeeded, else the error's number.
template<class F> int tried(F work)
{
    const OnError inner{Answer::Throw};
    try {
        work();
        return 0;
    }
    catch (const Error &error) {
        return error.number;
    }
}
