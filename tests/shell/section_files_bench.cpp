#include "home.h"
#include "platform/values/sjis.h"
#include "shell/files/section_files.h"

#include <benchmark/benchmark.h>

namespace {

void readSection(benchmark::State &state)
{
    const Home home;
    QByteArray settings = "Quillon Data\r\n";
    for (int i = 0; settings.size() < 15'000; ++i)
        settings += "[S" + QByteArray::number(i) + "]\r\n" + Sjis::encode(u"見積書\r\n120\r\nTrue\r\n").repeated(10);
    settings += "[last]\r\n" + Sjis::encode(u"ＭＳ 明朝\r\n11\r\n").repeated(25);
    File::replace("Win1.dt", settings);
    for (auto _ : state) {
        QStringList values;
        benchmark::DoNotOptimize(basQuillon::Exload("Win1.dt", "[last]", values));
    }
}
BENCHMARK(readSection)->Unit(benchmark::kMicrosecond);

}
