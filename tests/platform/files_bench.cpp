#include "home.h"
#include "platform/files/file.h"
#include "platform/values/sjis.h"

#include <benchmark/benchmark.h>
#include <thread>

namespace {

constexpr int lookUps = 100'000;

void lookUp(benchmark::State &state, const QString &name)
{
    const Home home;
    Folder::makeAll("C:\\EST\\DATA\\est");
    for (int i = 0; i < 1000; ++i)
        File::binary(QString("C:\\EST\\DATA\\est\\MI%1.mit").arg(i)).close();
    std::this_thread::sleep_for(std::chrono::milliseconds(2100)); // listings of fresh folders are not trusted yet
    for (auto _ : state)
        for (int i = 0; i < lookUps; ++i)
            benchmark::DoNotOptimize(File::exists(name));
}
BENCHMARK_CAPTURE(lookUp, asSpelled, "C:\\EST\\DATA\\est\\MI500.mit")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(lookUp, otherCase, "c:\\est\\data\\EST\\mi500.MIT")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(lookUp, missing, "C:\\EST\\DATA\\est\\none.mit")->Unit(benchmark::kMillisecond);

const QString text = QString("見積書 No.%1 （税込み） ﾒﾝﾊﾞｰ\r\n").repeated(40'000);

void encode(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(Sjis::encode(text));
    state.SetBytesProcessed(state.iterations() * Sjis::length(text));
}
BENCHMARK(encode)->Unit(benchmark::kMillisecond);

void decode(benchmark::State &state)
{
    const QByteArray bytes = Sjis::encode(text);
    for (auto _ : state)
        benchmark::DoNotOptimize(Sjis::decode(bytes));
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(decode)->Unit(benchmark::kMillisecond);

void replace(benchmark::State &state)
{
    const Home home;
    for (auto _ : state)
        File::replace("a.dt", "text");
}
BENCHMARK(replace)->Unit(benchmark::kMillisecond);

}
