#include "event.h"

#include "focus.h"
#include "form.h"

namespace {

// The frame in which a handler runs: it reports what nobody inside has answered.
class Frame final : ErrorFrame {
public:
    Frame(const Control &s, const char *e) : sender(s), event(e) {}

private:
    Answer answer(const Error &, int) const override { return Answer::Report; }
    Where where() const override
    {
        const QByteArray procedure = (&sender.form() == &sender ? "Form" : sender.name().toUtf8()) + '_' + event;
        return {sender.form().typeName(), procedure.constData()};
    }
    const Control &sender;
    const char *const event;
};

}

int detail::indexOf(const Control &control)
{
    return control.index();
}
Form &detail::formOf(Control &control)
{
    return control.form();
}

void detail::runHandler(Control &sender, const char *event, const std::function<void()> &work)
{
    if (!sender.form().isLoaded())
        return; // being designed, or gone: its windows hear nothing
    const std::shared_ptr<Form> held = sender.form().weak_from_this().lock();
    const Frame frame(sender, event);
    const Focus::Running running;
    const Form::Handler handler(sender.form());
    try {
        work();
    }
    catch (const Leave &) {
    }
}
