// Any bytes as a PDF, or else as the content of a page: it is repaired, shown, turned, read, selected,
// reflowed and paged through.
#include "engine/pdf4/view/pdf_document.h"
#include "tests/fuzz/fuzz_run.h"
#include "tests/support/pdf_builder.h"

namespace {

using namespace kx::pdf;

void Use(PdfDocument& document) {
    PdfView& view = document.view();
    view.draw();
    view.setRotation(90);
    view.setZoom(300.0);
    view.goToPage(view.getPageCount());
    view.draw();
    document.tap({60, 60});
    document.press({60, 60});
    document.release({60, 60});
    document.selection().startSelectionAt({60, 60});
    const SearchQuery selected{DecodeUtf8(document.selection().selectedText())};
    if (!selected.text.empty() && document.search().searchStep(selected, false) != kx::SearchOutcome::found)
        __builtin_trap();
    view.enterReflowMode(100);
    view.draw();
    document.picture();
    view.setArrangement({.isPageAtATime = true});
    view.draw();
    view.pageStep(true, {});
    view.animator().step(Time(100));
    view.draw();
    for (const kx::VxOutlineItem& item : document.outline().outlineChildren(0))
        document.goToOutlineItem(item.handle);
}

}  // namespace

// The core leaks what it has read of some damaged objects.
extern "C" const char* __lsan_default_suppressions() { return "leak:libpoppler\nleak:libfontconfig\n"; }

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string bytes(data, data + size);
    if (!bytes.starts_with("%PDF")) {
        PdfBuilder file;
        file.addPage({bytes});
        bytes = file.bytes();
    }
    return kx::FuzzRun([&] {
        PdfDocument document(
            PdfFile::openMemory({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}), {120, 160},
            96);
        Use(document);
    });
}
