#include "web_upload.h"

#include "shell/core/services.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"

#include "platform/files/file.h"
#include "platform/network/transfer.h"
#include "platform/values/sjis.h"

#include <QScopedValueRollback>
#include <QUrl>

namespace basQuillon {

namespace {

bool running = false;

}

Result WebUpload(const QString &fileName, const QString &folder)
{
    const QString base = services.DataServer.endsWith('/') ? services.DataServer : services.DataServer + '/';
    if (running || QUrl(base).host().isEmpty() || fileName.isEmpty() || !File::exists(fileName))
        return Result::Failed;
    const QScopedValueRollback alone(running, true);

    Transfer upload(base);
    upload.patience = 30;
    if (tried([&] {
            upload.post(fileName, "dataserver/dataupload.asp", "/dataserver/" + folder + "/" + FilePart(fileName));
        }))
        return Result::Failed;
    upload.wait();
    if (upload.error())
        ErrorSave("frmMenu", "WinsockError", upload.error(), 0, "");
    const QString answer = Sjis::decode(upload.answer());
    const bool isRefused = answer.isEmpty() || answer.contains("エラー") || answer.contains("ERROR");
    return upload.error() || isRefused ? Result::Failed : Result::Done;
}

}
