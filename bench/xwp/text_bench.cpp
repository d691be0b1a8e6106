// What the text model costs, as ratios within one run (counters): walking against a plain array, an edit in a
// long document against one in a short, bytes for each character.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {
namespace {

constexpr int32_t kLineLength = 80;
constexpr int32_t kLinesOnPage = 45;

// Plain text as it is once it was read and laid out, page by page.
void FillPages(CWpDocument& document, int32_t pageCount) {
    // Drops whatever pages the document has, so that it ends up with exactly pageCount.
    document.m_Pages.removeAllPages();
    for (int32_t i = 0; i < pageCount; ++i) {
        CPage* page = document.m_Pages.append(std::make_unique<CPage>());
        CFrame* column = page->m_pColumns->append(std::make_unique<CFrame>(FrameType::body));
        column->setPage(document, page, kAllParts);
        column->createContent();
        for (int32_t l = 0; l < kLinesOnPage; ++l) {
            std::u16string text(kLineLength, static_cast<char16_t>(u'a' + l % 26));
            CTextCharArray cells(text.data(), kLineLength, 0);
            column->getLineList()->append(std::make_unique<CLine>(std::move(cells)));
        }
        // Takes the place of a layout: 80 characters get 81 positions, and the flags mark the line
        // as done. The positions take 81 * 4 = 324 bytes a line, which MemoryOfPlainText counts
        // too.
        for (CLine& line : *column->getLineList()) {
            line.m_Positions = std::vector<int32_t>(kLineLength + 1);
            line.m_bPositionsValid = true;
            line.m_bNeedsLayout = false;
        }
    }
}

// A number of pages: a page holds 80 * 45 = 3,600 characters, so 1,000,000 / 3,600 gives 277, and
// one more makes 278 pages with 1,000,800 characters.
constexpr int32_t kMillion = 1'000'000 / (kLineLength * kLinesOnPage) + 1;

// Asks for page 1 only and from there follows getNextLine until it gives null, so the cost of
// stepping between lines is part of the walk.
int64_t SumOfLines(const CWpDocument& document) {
    int64_t sum = 0;
    for (const CLine* line = document.m_Pages.getPage(1)->getFirstLine(); line; line = line->getNextLine()) {
        for (const CTextChar& cell : line->m_Chars) sum += cell.code;
    }
    return sum;
}

// Other work on the machine only ever adds time: the shortest of many runs counts.
template <typename Work>
void Shorten(double& seconds, Work work) {
    auto start = std::chrono::steady_clock::now();
    work();
    seconds =
        std::min(seconds, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

void WalkMillionCharacters(benchmark::State& state) {
    CWpDocument document;
    FillPages(document, kMillion);
    // As many cells as the document has, of the same type, so the ratio shows the cost of the
    // structure around them.
    std::vector<CTextChar> plain(size_t{kMillion} * kLinesOnPage * kLineLength, CTextChar{0, 'a'});
    // Shorten keeps the smaller of the old time and the new, so these begin at a full second,
    // which the first shorter run replaces.
    double walked = 1, scanned = 1;
    for (auto _ : state) {
        Shorten(walked, [&] { benchmark::DoNotOptimize(SumOfLines(document)); });
        Shorten(scanned, [&] {
            int64_t sum = 0;
            for (const CTextChar& cell : plain) sum += cell.code;
            benchmark::DoNotOptimize(sum);
        });
    }
    state.counters["times_plain_array"] = walked / scanned;
}
BENCHMARK(WalkMillionCharacters)->Unit(benchmark::kMicrosecond);

void InsertInTheMiddle(benchmark::State& state) {
    auto timeEdits = [](int32_t pageCount, double& seconds) {
        CWpDocument document;
        FillPages(document, pageCount);
        CLine* line = document.m_Pages.getPage(pageCount / 2)->getFirstLine();
        // Only the edits are timed, not the filling. Each insertion is deleted again, so the line
        // goes back to 80 characters, but undo is recorded for all 10,000 edits; a new document
        // for each call keeps those records from piling up between runs.
        Shorten(seconds, [&] {
            for (int i = 0; i < 5000; ++i) {
                insertCharAt(document, *line, kLineLength / 2, {0, 'x'}, Undo::recorded);
                deleteChars(document, *line, kLineLength / 2, 1, Undo::recorded);
            }
        });
    };
    double few = 1, many = 1;
    for (auto _ : state) {
        timeEdits(10, few);
        timeEdits(1000, many);
    }
    state.counters["1000_pages_to_10"] = many / few;
}
BENCHMARK(InsertInTheMiddle)->Unit(benchmark::kMillisecond);

void MemoryOfPlainText(benchmark::State& state) {
    double bytes = 0;
    for (auto _ : state) {
        size_t before = mallinfo2().uordblks;
        CWpDocument document;
        FillPages(document, kMillion);
        // Read while the document still lives, so the difference is what it holds.
        bytes = static_cast<double>(mallinfo2().uordblks - before);
    }
    state.counters["bytes_per_character"] = bytes / (double{kMillion} * kLinesOnPage * kLineLength);
}
BENCHMARK(MemoryOfPlainText)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx
