#include "document_window.h"

#include "document/file/stored_estimate.h"
#include "platform/dialogs/dialogs.h"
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

bool mayGoOut(News news, DocumentWindow &window, const QString &title)
{
    if (news == News::Own) {
        const Result saved = window.document().file.DataPut();
        window.document().messages->status({});
        return saved == Result::Done;
    }
    if (news == News::Gone)
        msgBox("この" + title + "は他の端末で削除されています", Msg::Exclamation, title);
    if (news == News::Unheard) {
        const QString why = window.opened().isOldCopy
                                ? "この" + title + "は、" + window.opened().holder + "。\r"
                                : "サーバが応答しないため、他の端末で変更されていないか確かめられません。\r";
        return askYesNo(why + "この" + title + "を、いまの表示のまま出しますか", Msg::Exclamation + Msg::SecondDefault,
                        title);
    }
    return news != News::Gone;
}

}
