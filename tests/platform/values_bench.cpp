#include "platform/values/value.h"

#include <benchmark/benchmark.h>
#include <random>

static QList<Money> amounts()
{
    std::mt19937 random(1);
    QList<Money> list;
    for (int i = 0; i < 1000; ++i)
        list.append(Money::ofRaw(random() % 10000000000ull));
    return list;
}

static void MillionProducts(benchmark::State &state)
{
    const QList<Money> prices = amounts();
    const Money rate = Money::ofRaw(10800);
    for (auto _ : state) {
        Money sum;
        for (int i = 0; i < 1000; ++i)
            for (const Money price : prices)
                sum += price * rate;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(MillionProducts)->Unit(benchmark::kMillisecond);

static void MillionFormats(benchmark::State &state)
{
    const QList<Money> prices = amounts();
    const QString pattern = "#,###,###,##0.00";
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i)
            for (const Money price : prices)
                benchmark::DoNotOptimize(format(price, pattern));
}
BENCHMARK(MillionFormats)->Unit(benchmark::kMillisecond);

static void MillionReadings(benchmark::State &state)
{
    QStringList texts;
    for (const Money price : amounts())
        texts.append(format(price, "#,##0.00"));
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i)
            for (const QString &text : texts)
                benchmark::DoNotOptimize(toMoney(text));
}
BENCHMARK(MillionReadings)->Unit(benchmark::kMillisecond);
