// What the layout costs in a long document against a short one, as ratios within one run.
#include <memory>
#include <string>
#include <vector>

#include "bench/ratio.h"
#include "engine/xwp/model/char_edit.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

constexpr int32_t kLetters = 80, kLines = 48, kLinesOfParagraph = 4;

void AddText(FlowDocument& document, int32_t pages) {
    std::u16string text;
    while (text.size() < kLetters * kLinesOfParagraph - 60) text += u"some words that fill a line of text ";
    for (int32_t i = 0; i < pages * kLines / kLinesOfParagraph; ++i) document.add(text);
}

void AddTable(FlowDocument& document, int32_t pages) {
    document.addTable(std::vector(pages * kLines, FlowDocument::Texts(4, u"a cell's text")), 2400);
}

// 1,000 pages at once against 100 times 10, building them included. The short ones are all kept to the end:
// otherwise they reuse one small heap, which takes less than half the time, and the allocator is measured.
void ComposePages(benchmark::State& state, void (*add)(FlowDocument&, int32_t)) {
    auto compose = [add](int32_t documents, int32_t pages) {
        std::vector<std::unique_ptr<FlowDocument>> kept;
        for (int32_t i = 0; i < documents; ++i) {
            FlowDocument& document = *kept.emplace_back(std::make_unique<FlowDocument>(kLetters, kLines));
            add(document, pages);
            document.layOut();
        }
    };
    CompareTimes(
        state, [&] { compose(1, 1000); }, [&] { compose(100, 10); });
}
BENCHMARK_CAPTURE(ComposePages, Text, AddText)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ComposePages, Table, AddTable)
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

// A letter typed and deleted again in the middle of 1,000 pages, against the same in 10.
void ReflowAfterOneLetter(benchmark::State& state, void (*add)(FlowDocument&, int32_t)) {
    auto open = [add](int32_t pages) {
        auto document = std::make_unique<FlowDocument>(kLetters, kLines);
        add(*document, pages);
        document->layOut();
        return document;
    };
    auto type = [](FlowDocument& document) {
        CLine* line = document.page(document.m_Pages.getCount() / 2).getFirstLine();
        if (const CFrame* table = line->getChar(0)->getAnchoredFrame(&document)) {
            line = table->getTable()->getRow(kLines / 2)->getFirst()->getFrame()->getFirstLine();
        }
        insertCharsAt(document, *line, 0, document.cellsOf(u"x"), Undo::unrecorded);
        reflowRange(document, line);
        deleteChars(document, *line, 0, 1, Undo::unrecorded);
        reflowRange(document, line);
    };
    const auto longDocument = open(1000), shortDocument = open(10);
    CompareTimes(
        state, [&] { type(*longDocument); }, [&] { type(*shortDocument); });
}
BENCHMARK_CAPTURE(ReflowAfterOneLetter, Text, AddText)
    ->UseManualTime()
    ->Iterations(2000)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReflowAfterOneLetter, Table, AddTable)
    ->UseManualTime()
    ->Iterations(2000)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kx
