// A DOC file of 300 pages. Its first page is drawn long before all of it is loaded: "ratio" is the one time
// over the other, and should stay below 0.25. Saving it takes less than loading it.

#include "bench/ratio.h"
#include "tests/doc/doc_document.h"
#include "tests/docx/docx_document.h"

namespace kx {
namespace {

std::shared_ptr<CStream> LongDocFile() {
    std::string sentence, body;
    for (int i = 0; i < 4; ++i) sentence += "the engine opens a document while ";
    for (int i = 0; i < 3600; ++i)
        body += P(R(sentence) + R(sentence + std::to_string(i), "<w:b/>") + R(sentence),
                  "<w:spacing w:after='160'/>");
    return WriteDoc(OpenDocx(BuildDocx({{"document", body}})));
}

void FirstPageOfALongDoc(benchmark::State& state) {
    const std::shared_ptr<CStream> file = LongDocFile();
    CompareTimes(
        state,
        [&] {
            const auto document = OpenDoc(file);
            loadMorePages(*document, 1);
            EngineBitmap bitmap;
            renderToBitmap(*document->m_Pages.getPage(1), 96, 100, bitmap);
        },
        [&] { finishLoading(*OpenDoc(file)); });
}
BENCHMARK(FirstPageOfALongDoc)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

void SaveALongDoc(benchmark::State& state) {
    const auto document = OpenDoc(LongDocFile());
    finishLoading(*document);
    state.counters["pages"] = document->m_Pages.getCount();
    for (auto _ : state) {
        CMemStream file;
        doc::WriteDocFile(*document, file);
    }
}
BENCHMARK(SaveALongDoc)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx
