// A book of 30,000 entries and files.
#include "stand_ins.h"

#include "lists/frmEstimatePick.h"
#include "lists/runs/reorganisation.h"
#include "platform/forms/waits.h"
#include "printing/list/clsPrint.h"

#include <benchmark/benchmark.h>
#include <fstream>

namespace {

constexpr int documents = 30'000;
const auto goOn = [](int, int) { return true; };

struct LargeBook : DataFolder {
    Book book{BookPlace::own(Estimate, 0)};

    LargeBook()
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        ListImage list;
        for (int number = 1; number <= documents; ++number) {
            const ListedCover cover =
                coverOf("倉庫改修工事 その" + QString::number(number), number * 100,
                        {{Cover::Customer, number % 10 ? "鈴木建設" : "佐藤工務店"}, {Cover::Tax, "外税"}});
            std::ofstream(QString("%1/drives/c/EST/DATA/est/MI%2.mit").arg(home.path()).arg(number).toStdString())
                << FileHead::withCover({}, cover).toStdString();
            list.append(EntryRules::entryOf(Estimate, number, cover));
        }
        File::replace(book.place().listPath(), list.bytes());
    }
};

Book &largeBook()
{
    static LargeBook large;
    return large.book;
}

void firstPicture(benchmark::State &state)
{
    largeBook();
    const auto window = std::make_shared<frmEstimatePick>(Estimate);
    for (auto _ : state) {
        window->show();
        window->refresh();
        state.PauseTiming();
        window->unload();
        doEvents();
        state.ResumeTiming();
    }
}

void scrollStep(benchmark::State &state)
{
    largeBook();
    const auto window = std::make_shared<frmEstimatePick>(Estimate);
    window->show();
    window->place({0, 0, 15000, 14000});
    for (int top = 0; auto _ : state) {
        window->EBVscroll.setValue(++top % 20000 + 1);
        doEvents();
    }
    window->unload();
}

void searchWithoutAHit(benchmark::State &state)
{
    const Book &book = largeBook();
    using enum ListImage::Text;
    const ListSearch search{{"たなか", SoughtWord::Contained}, {Name, Customer, Person}};
    for (auto _ : state) {
        const ListImage list = book.read().image();
        const auto isHit = [&](int index) { return search.matches(list, index); };
        benchmark::DoNotOptimize(ListSearch::next({documents, 1, ListSearch::Down, isHit, [] { return true; }, goOn}));
    }
}

void swap(benchmark::State &state)
{
    Book &book = largeBook();
    for (auto _ : state)
        book.swap(*book.find({10, 10}), *book.find({20, 20}), Book::Charts::Follow, {});
}

void deletion(benchmark::State &state)
{
    Book &book = largeBook();
    for (auto _ : state)
        book.remove(book.read().entry(1), {});
}

void extraction(benchmark::State &state)
{
    const Book &book = largeBook();
    for (auto _ : state) {
        CoverScan scan(book.shelf(), CoverFilter({.customer = "佐藤"}));
        benchmark::DoNotOptimize(Extract::of(book.read().image(), 1, documents, scan, goOn).count());
    }
}

void reorganisation(benchmark::State &state)
{
    Book &book = largeBook();
    for (auto _ : state)
        Reorganisation(book, {}, {}).run(goOn);
}

void exportToAFile(benchmark::State &state)
{
    const Book &book = largeBook();
    for (auto _ : state) {
        clsPrint printer;
        CoverScan scan(book.shelf(), CoverFilter({}));
        ListReport report({.last = documents, .FileName = "C:\\EST\\list.csv"}, Estimate, printer);
        if (report.arrange() != 0)
            return state.SkipWithError("The file cannot be made.");
        report.print(scan, goOn, [] { return true; });
        state.counters["lines"] = double(File::content("C:\\EST\\list.csv").count('\n'));
    }
}

BENCHMARK(firstPicture)->Unit(benchmark::kMillisecond)->Iterations(20);
BENCHMARK(scrollStep)->Unit(benchmark::kMillisecond);
BENCHMARK(searchWithoutAHit)->Unit(benchmark::kMillisecond);
BENCHMARK(swap)->Unit(benchmark::kMillisecond)->Iterations(20);
BENCHMARK(deletion)->Unit(benchmark::kMillisecond)->Iterations(20);
BENCHMARK(extraction)->Unit(benchmark::kMillisecond);
BENCHMARK(reorganisation)->Unit(benchmark::kMillisecond);
BENCHMARK(exportToAFile)->Unit(benchmark::kMillisecond);

}
