// The first page of a long document is drawn long before all of it is loaded: "ratio" is the one time over
// the other, and should stay below 0.25.

#include "bench/ratio.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/docx_document.h"

namespace kx {
namespace {

// One section, whose format is at the very end.
std::string LongBody() {
    const char* const words[] = {"the ",   "engine ", "opens ",  "a ",      "document ",
                                 "while ", "its ",    "reader ", "scrolls "};
    std::string body;
    uint32_t random = 1;
    auto sentence = [&] {
        std::string text;
        for (int i = 0; i < 24; ++i)
            text += words[((random = random * 1664525 + 1013904223) >> 16) % std::size(words)];
        return text;
    };
    for (int i = 0; i < 3600; ++i)
        body += P(R(sentence()) + R(sentence(), "<w:b/>") + R(sentence()), "<w:spacing w:after='160'/>");
    return body + "<w:sectPr/>";
}

void FirstPageOfThreeHundred(benchmark::State& state) {
    const std::shared_ptr<CStream> archive = BuildDocx({{"document", LongBody()}});
    CompareTimes(
        state,
        [&] {
            const auto document = OpenDocx(archive);
            loadMorePages(*document, 1);
            EngineBitmap bitmap;
            renderToBitmap(*document->m_Pages.getPage(1), 96, 100, bitmap);
        },
        [&] {
            const auto document = OpenDocx(archive);
            finishLoading(*document);
            state.counters["pages"] = document->m_Pages.getCount();
        });
}
BENCHMARK(FirstPageOfThreeHundred)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace kx
