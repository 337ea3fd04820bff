#include "downloader.h"

#include "DownFM.h"
#include "reply_header.h"
#include "controls/gantry/types.h"

#include "platform/files/file.h"
#include "platform/forms/form.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

namespace gantry {

static constexpr const char *stateTexts[] = {
    "状態についての報告はありません。", "IP アドレスを調べています。", "IP アドレスを見つけました。",
    "接続処理を行っています。",         "正常に接続しました。",        "要求を送信しています。",
    "要求を正常に送信しました。",       "応答を受信しています。",      "応答を正常に受信しました。",
    "接続を解除しています。",           "接続を正常に解除しました。",  "通信中にエラーが発生しました。",
    "データの受信を開始します。",
};

DownF::DownF(ComponentControl &control) : Component(control)
{
    DownFM::prepareWorkingFolder();
}

void DownF::setBackColor(Color color)
{
    surface.setBackColor(color);
    surface.drawFrame();
}

void DownF::Cls()
{
    surface.clear();
    surface.drawFrame();
}

void DownF::start()
{
    cancelled = false;
    bodyBegan.reset();
    Inet1 = std::make_shared<Transfer>(address);
    Inet1->changed = [this](Transfer::State state) { Inet1_StateChanged(state); };
    Inet1->progress = [this](qint64, qint64) {
        // Neither a page that only leads on nor one that tells of a refusal is the file.
        if (!Inet1->answer().isEmpty() && !isRefusal(Sjis::decode(Inet1->header())))
            attempt(&DownF::ReceiveData);
    };
    Inet1->text({});
}

// The transfer reports Complete when the whole body is there; the host hears of that state with the first piece.
void DownF::Inet1_StateChanged(Transfer::State state)
{
    if (state == Transfer::Complete)
        return finish();
    if (!bodyBegan || state == Transfer::Failed)
        enter(state);
}

void DownF::enter(Transfer::State state)
{
    stateText = QString("%1_%2").arg(int(state)).arg(stateTexts[state]);
    if (state != Transfer::Disconnected && state != Transfer::Failed)
        return;
    Inet1.reset();
    raise(DownFId::エラーメッセージです, {state == Transfer::Failed ? stateText : "キャンセルしました。"});
}

// Answers whether the same download is still going on afterwards.
bool DownF::attempt(void (DownF::*work)())
{
    const std::weak_ptr<Transfer> download = Inet1;
    if (tried([&] { (this->*work)(); }) == 0)
        return !download.expired() && extender.form().isLoaded();
    Inet1.reset();
    raise(DownFId::エラーメッセージです, {"取得に失敗しました。"});
    return false;
}

void DownF::ReceiveData()
{
    if (!bodyBegan && !attempt(&DownF::readHeader))
        return;
    if (cancelled)
        enter(Transfer::Disconnected);
    else
        showProgress();
}

void DownF::readHeader()
{
    enter(Transfer::Complete);
    bodyBegan = monotonic();
    header = Sjis::decode(Inet1->header());
    fileSize = ParseContentLength(header);
    const bool isEuc = ParseContentType(header);
    raise(DownFId::ヘッダー情報を取得しました);
    convertsEuc = convertsEuc || isEuc;
}

void DownF::showProgress()
{
    const Progress progress{Inet1->answer().size(), fileSize, monotonic() - *bodyBegan};
    if (progress.total == 0 || progress.received == 0)
        return;
    surface.drawProgress(progress.ratio(), progress.percentText() + (showsTime ? progress.remainingTimeText() : "") +
                                               (showsSize ? progress.sizeText() : ""));
}

void DownF::finish()
{
    if (!attempt(&DownF::ReceiveData) || !attempt(&DownF::save))
        return;
    Inet1.reset();
    raise(DownFId::ダウンロード出来ました);
}

void DownF::save()
{
    if (fileName.isEmpty())
        fileName = DownFM::nameForAddress(address);
    if (!folder.endsWith('\\'))
        folder += '\\';
    const QString target = DownFM::UniqueFilePath(folder, fileName);
    const QByteArray body = Inet1->answer();
    if (wantsText && convertsEuc) {
        const QString unconverted = DownFM::workingFolder() + "GTTemp.bin";
        File::replace(unconverted, body);
        text = DownFM::EucToSjisFile(unconverted, target);
        return;
    }
    File::replace(target, body);
    if (wantsText)
        text = Sjis::decode(body);
}

}
