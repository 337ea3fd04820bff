#include "document_window.h"

#include "shell/core/build.h"

namespace basEstimate {

std::vector<std::shared_ptr<Form>> EstmForms()
{
    auto forms = Form::all();
    std::erase_if(forms, [](const std::shared_ptr<Form> &form) {
        const auto *window = as<DocumentWindow>(form.get());
        return !window || window->unUse();
    });
    return forms;
}

std::shared_ptr<Form> GetEstmForm(const DocumentId &id)
{
    for (const auto &form : EstmForms()) {
        if (as<DocumentWindow>(form.get())->opened().id != id)
            continue;
        if (!form->visible()) {
            form->restoreIfMinimised();
            form->bringOntoScreen();
        }
        return form;
    }
    return basBrisk::NewEstimate();
}

}
