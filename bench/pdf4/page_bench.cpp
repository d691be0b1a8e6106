/*
 * Times the engine's PDF renderer against Poppler's Splash device, on pages of text and of drawing
 * built in memory. Both sides work on the same opened PdfFile, and Splash reaches Poppler's
 * document through its core. Two further benchmarks use files of a thousand pages, one to compare
 * showing the first page with a file of ten, the other to scroll through all of it and watch the
 * cache.
 */
#include <PDFDoc.h>
#include <SplashOutputDev.h>

#include "bench/ratio.h"
#include "engine/pdf4/view/pdf_document.h"
#include "tests/support/pdf_builder.h"

namespace kx::pdf {
namespace {

constexpr int kWidth = 595, kHeight = 842;

std::string TextPage() {
    std::string content;
    // The lowest of the 64 lines lies at 800 - 12 * 63 = 44, still on the page. Every eighth line
    // is in the other font.
    for (int line = 0; line < 64; ++line) {
        content += Text(40, 800 - 12 * line,
                        std::to_string(line) +
                            " The quick brown fox jumps over the lazy dog, and packs my box with five dozen "
                            "liquor jugs; how vexingly (quick) daft zebras jump.",
                        line % 8 == 0 ? "/Sans 9" : "/Serif 10");
    }
    return content;
}

std::string FileOf(const std::string& content, int pages = 1) {
    PdfBuilder file;
    for (int page = 0; page < pages; ++page)
        file.addPage({.content = content, .width = kWidth, .height = kHeight});
    return file.bytes();
}

// The file is given only a pointer and a length, and each caller keeps its string alive longer
// than the file.
std::unique_ptr<PdfFile> Open(const std::string& bytes) {
    return PdfFile::openMemory({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

class Splash {
public:
    explicit Splash(PdfFile& file) : m_file(file), m_device(splashModeRGB8, 4, false, m_paper) {
        m_device.startDoc(&file.core());
    }
    void draw(int dpi) { m_file.core().displayPage(&m_device, 1, dpi, dpi, 0, false, true, false); }

private:
    PdfFile& m_file;
    // Must stay declared before m_device: members are initialised in the order of declaration, and
    // the device's constructor is given this colour.
    SplashColor m_paper = {255, 255, 255};
    SplashOutputDev m_device;
};

// Both start without fonts or glyphs. At most 1.5.
void PdfRecordAndDrawAgainstSplash(benchmark::State& state, const std::string& content) {
    constexpr int kDpi = 100;
    const std::string bytes = FileOf(content);
    const auto file = Open(bytes);
    // A new renderer and a new Splash for each run, so that neither finds anything left by the
    // last one. Only the opened file is shared.
    CompareTimes(
        state, [&] { PdfPageRenderer(*file).renderPage(1, file->pageSizeAtResolution(1, kDpi)); },
        [&] { Splash(*file).draw(kDpi); });
}
BENCHMARK_CAPTURE(PdfRecordAndDrawAgainstSplash, text, TextPage())
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PdfRecordAndDrawAgainstSplash, drawing, Drawing(5000))
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// Both have drawn the page before, at another size. Below 1.
void PdfZoomAgainstSplash(benchmark::State& state, const std::string& content) {
    const std::string bytes = FileOf(content);
    const auto file = Open(bytes);
    PdfPageRenderer renderer(*file);
    Splash splash(*file);
    renderer.recordPage(1);
    int ours = 0, theirs = 0;
    // Goes through 71 to 149 and then 70, so the size differs from that of the run before and
    // comes back only after 80 runs. Each side has its own counter and so meets the same sizes in
    // the same order.
    const auto nextDpi = [](int& step) { return 70 + ++step % 80; };
    CompareTimes(
        state, [&] { renderer.renderPage(1, file->pageSizeAtResolution(1, nextDpi(ours))); },
        [&] { splash.draw(nextDpi(theirs)); });
}
BENCHMARK_CAPTURE(PdfZoomAgainstSplash, text, TextPage())->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PdfZoomAgainstSplash, drawing, Drawing(5000))
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// At most 1.5.
void PdfFirstOfThousandPagesAgainstTen(benchmark::State& state) {
    const std::string thousand = FileOf(TextPage(), 1000), ten = FileOf(TextPage(), 10);
    const auto showFirstPage = [](const std::string& bytes) {
        // The document is a temporary, so opening and closing it are part of the time.
        PdfDocument(Open(bytes), {800, 1200}, 96).view().draw();
    };
    CompareTimes(
        state, [&] { showFirstPage(thousand); }, [&] { showFirstPage(ten); });
}
BENCHMARK(PdfFirstOfThousandPagesAgainstTen)->UseManualTime()->Unit(benchmark::kMillisecond);

// The counter is the most that the cache ever held, as a share of its budget. At most 1.
void PdfThousandPagesGoBy(benchmark::State& state) {
    const std::string bytes = FileOf(TextPage(), 1000);
    size_t most = 0;
    for (auto _ : state) {
        PdfDocument document(Open(bytes), {800, 1200}, 96);
        // Scrolls down by the height of the window until scrollBy reports no further movement,
        // which is the end of the last page.
        do {
            document.view().draw();
            while (document.renderer().hasRequests()) {
                document.renderer().processNextRequest();
                // Looked at after each request and not once per screen, so that a peak in between
                // is not missed.
                most = std::max(most, document.renderer().cache().bytesUsed());
            }
        } while (document.view().scrollBy({0, 1200}).y > 0);
    }
    state.counters["budget"] = double(most) / PdfPageRenderer::kMemoryBudget;
}
BENCHMARK(PdfThousandPagesGoBy)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace kx::pdf
