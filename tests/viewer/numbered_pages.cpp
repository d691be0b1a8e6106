/*
 * Makes up pages on request from the settings of a NumberedPages, with no file behind them. A
 * reader keeps a reference to that object and looks up size, errors and text at each call, so a
 * test can change them between reads. open() puts such a reader into a new global context, while
 * Reader lets the engine open a file itself and end up at makeReader(). In both cases the
 * NumberedPages must outlive the readers.
 */
#include "tests/viewer/numbered_pages.h"

#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

class NumberedReader : public DocumentReader {
public:
    explicit NumberedReader(NumberedPages& pages)
        : m_pages(pages), m_known(pages.pagesAtOpen == 0 ? pages.pageCount : pages.pagesAtOpen) {}

    int32_t pageCount() override { return m_known; }
    std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& document) override {
        // Noted before the yields and the throw, so broken and interrupted reads are listed too.
        m_pages.reads.push_back(page);
        for (int i = 0; i < m_pages.yields; ++i) YieldToMainTask();
        if (auto broken = m_pages.broken.find(page); broken != m_pages.broken.end())
            throw EngineError(broken->second);
        auto result = std::make_unique<MemoPage>();
        result->m_Header.m_nExtentX = m_pages.size(page).width;
        result->m_Header.m_nExtentY = m_pages.size(page).height;
        result->m_Name = Utf8ToRefString(std::to_string(page));
        if (m_pages.hasText) addText(document, *result);
        return result;
    }
    bool isComplete() override { return m_known == m_pages.pageCount; }
    bool readOn(int32_t) override {
        // With ten pages and two at the start, the known count goes 2, 5, 8, 10.
        m_known = std::min(m_known + 3, m_pages.pageCount);
        return true;
    }

private:
    static void addText(MemoObject& document, MemoPage& page) {
        constexpr int32_t kFontSize = 240;
        auto& block = page.addItem<MemoTextBlock>();
        block.m_Rect = {page.m_Header.m_nExtentX / 2, page.m_Header.m_nExtentY / 2, 0, kFontSize};
        MemoParagraph& paragraph = block.m_Paragraphs.emplace_back();
        paragraph.m_Text = u"This is page " + std::u16string(page.m_Name.view()) + u'.';
        paragraph.m_nFontIndex =
            document.internFont({.m_FaceName = u"Liberation Sans", .m_nSize = kFontSize});
    }

    NumberedPages& m_pages;
    int32_t m_known;
};

NumberedPages* opened = nullptr;

}  // namespace

std::unique_ptr<DocumentReader> NumberedPages::makeReader() {
    return std::make_unique<NumberedReader>(*this);
}

EngineContext& NumberedPages::open() {
    Globals().closeDocument();
    Globals().context = std::make_unique<EngineContext>();
    EngineContext& context = *GetEngineContext();
    context.document = std::make_shared<MemoObject>();
    context.reader = makeReader();
    // The page table must match what the reader knows so far, not pageCount.
    context.pages.grow(context.reader->pageCount());
    return context;
}

NumberedPages::Reader::Reader(NumberedPages& pages, EngineKind kind)
    : m_replacement(kind, [](const DocumentFile&, MemoObject&) { return opened->makeReader(); }) {
    // The lambda above captures nothing and finds the document through this pointer, so the Reader
    // made last decides for all.
    opened = &pages;
}

}  // namespace kx
