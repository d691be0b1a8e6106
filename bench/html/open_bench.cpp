// What a long web page costs for each byte against a short one, as a ratio within one run.
#include <string>

#include "bench/ratio.h"
#include "tests/html/web_page.h"

namespace kx {
namespace {

std::string PageOfSize(size_t size) {
    std::string page = "<head><style>p.note { background: #eee } td { color: navy }</style></head>";
    for (int section = 0; page.size() < size; ++section) {
        page +=
            "<h2><a name=s" + std::to_string(section) + "></a>A section</h2><img align=left src=x width=40>";
        for (int i = 0; i < 4; ++i) {
            page +=
                "<p>Some words with <b>bold ones</b> and <a href='http://example.org/'>a link</a> among "
                "them, and "
                "enough further words to fill a line or two of any screen that a phone may have.</p>";
        }
        page +=
            "<p class=note>A note.<ul><li>one<li>two</ul><table "
            "border=1><tr><td>a<td>b<tr><td>c<td>d</table>";
    }
    return page;
}

// Read and laid out: 5 MB at once against 50 times 100 KB.
void OpenWebPage(benchmark::State& state) {
    const auto open = [](const std::string& page, int times) {
        std::vector<std::unique_ptr<CWpDocument>> kept;
        for (int i = 0; i < times; ++i) {
            CWpDocument& document = *kept.emplace_back(std::make_unique<CWpDocument>());
            initDocument(document, DocumentType::html);
            document.m_pDocFilter = OpenHtmlPage({.bytes = page});
            finishLoading(document);
        }
    };
    const std::string large = PageOfSize(5'000'000), small = PageOfSize(100'000);
    CompareTimes(
        state, [&] { open(large, 1); }, [&] { open(small, 50); });
}
BENCHMARK(OpenWebPage)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx
