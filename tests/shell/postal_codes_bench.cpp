#include "home.h"
#include "platform/files/file.h"
#include "platform/values/sjis.h"
#include "shell/network/postal_codes.h"

#include <benchmark/benchmark.h>

namespace {

const QString file = "ZIPALL.TXT";

// As many records as the country has. The sought one is the last.
void writeCodes()
{
    const QStringList prefectures{"北海道", "東京都", "長野県", "神奈川県"};
    QString records;
    for (int i = 1; i < 125'000; ++i)
        records += QString("%1,%2見本郡若葉%3町緑ヶ丘%4\r\n")
                       .arg(i * 70, 7, 10, QChar('0'))
                       .arg(prefectures[i % 4], QChar(0x4E00), QChar(u'ァ' + i % 80));
    File::replace(file, Sjis::encode(records + "9990001,沖縄県港見市桜ケ台\r\n"));
}

void findAddress(benchmark::State &state, const char *address)
{
    const Home home;
    writeCodes();
    for (auto _ : state) {
        QStringList lines;
        QString code;
        basQuillon::Convert(lines, address, code, file);
        if (code != "999-0001")
            state.SkipWithError("not found");
    }
}
BENCHMARK_CAPTURE(findAddress, town, "港見市")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(findAddress, respelled, "沖縄県港見市桜ヶ台3-1")->Unit(benchmark::kMillisecond);

void findCode(benchmark::State &state)
{
    const Home home;
    writeCodes();
    for (auto _ : state)
        benchmark::DoNotOptimize(basQuillon::ZipList("9990001", file));
}
BENCHMARK(findCode)->Unit(benchmark::kMillisecond);

}
