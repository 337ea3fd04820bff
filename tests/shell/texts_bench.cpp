#include "shell/text/calculator.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include <benchmark/benchmark.h>

using namespace basQuillon;

static void HundredThousandTextsAsMoney(benchmark::State &state)
{
    QStringList texts;
    for (int i = 0; i < 1000; ++i)
        texts.append(A2Z(QString::number(i * 7919 + 0.5)));
    for (auto _ : state)
        for (int i = 0; i < 100; ++i)
            for (const QString &text : texts)
                benchmark::DoNotOptimize(NumFormat(ToCurrency(Z2A(text)), 14, 0));
}
BENCHMARK(HundredThousandTextsAsMoney)->Unit(benchmark::kMillisecond);

static void HundredThousandFormulas(benchmark::State &state)
{
    for (auto _ : state)
        for (int i = 0; i < 100000; ++i)
            benchmark::DoNotOptimize(CalcCy("1.5*(20+3.25)/2"));
}
BENCHMARK(HundredThousandFormulas)->Unit(benchmark::kMillisecond);
