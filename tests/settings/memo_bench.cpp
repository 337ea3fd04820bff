#include "home.h"
#include "settings/dialogs/frmMemo.h"
#include "shell/dialogs/memo.h"

#include "platform/forms/waits.h"
#include "platform/values/sjis.h"

#include <benchmark/benchmark.h>

namespace {

QByteArray logOfFiveMegabytes()
{
    const QByteArray line = Sjis::encode(
        u"見積書,日時=2024/05/01 09:30:00,担当=佐藤,番号=1234,宛先=㈱髙橋,名称=新築工事,合計=12,345,678\r\n");
    return line.repeated(5'000'000 / line.size());
}

void openLog(benchmark::State &state)
{
    const Home home;
    const QByteArray bytes = logOfFiveMegabytes();
    for (auto _ : state) {
        const auto memo = std::make_shared<frmMemo>();
        memo->txtMemo.setText(basQuillon::memoText(bytes));
        memo->show();
        doEvents();
        memo->unload();
    }
}
BENCHMARK(openLog)->Unit(benchmark::kMillisecond);

void typeIntoLog(benchmark::State &state)
{
    const Home home;
    const auto memo = std::make_shared<frmMemo>();
    memo->txtMemo.setText(basQuillon::memoText(logOfFiveMegabytes()));
    memo->show();
    for (auto _ : state) {
        memo->txtMemo.setSelText("あ");
        doEvents();
    }
    memo->unload();
}
BENCHMARK(typeIntoLog)->Unit(benchmark::kMillisecond)->Iterations(50);

}
