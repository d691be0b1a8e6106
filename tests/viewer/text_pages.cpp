/*
 * Builds a document from plain strings, so tests know each character and its place. The
 * constructor hands the strings to a reader, tells the view and the globals how many pages there
 * are, and then loads the first one through the same call that goTo uses.
 */
#include "tests/viewer/text_pages.h"

#include "engine/api/loop/actions_document.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

class TextReader : public DocumentReader {
public:
    explicit TextReader(std::vector<PageTexts> pages) : m_pages(std::move(pages)) {}

    int32_t pageCount() override { return static_cast<int32_t>(m_pages.size()); }
    std::unique_ptr<MemoPage> readPage(int32_t number, MemoObject& document) override {
        constexpr int32_t kInch = 1440, kFontSize = 240;
        auto page = std::make_unique<MemoPage>();
        page->m_Header.m_nExtentX = kA4.width;
        page->m_Header.m_nExtentY = kA4.height;
        int32_t y = 0;
        // Page numbers begin at 1, the vector at 0. The page is built anew from the kept strings
        // on each call, so marks set on an earlier one are not carried over.
        for (const std::u16string& text : m_pages[static_cast<size_t>(number) - 1]) {
            auto& block = page->addItem<MemoTextBlock>();
            // The sum inside the braces moves y on before it is used: the first text is at 1440,
            // the second at 2880.
            block.m_Rect = {kInch, y += kInch, 0, kFontSize};
            block.addParagraph(text,
                               document.internFont({.m_FaceName = u"Liberation Sans", .m_nSize = kFontSize}));
        }
        return page;
    }

private:
    std::vector<PageTexts> m_pages;
};

}  // namespace

TextPages::TextPages(std::vector<PageTexts> pages, VxPoint screen) : ViewOfPage(kA4, screen) {
    // The count is taken before the strings are moved into the reader, as the vector cannot be
    // relied on afterwards. The reader and the counts must be in place before goTo loads a page.
    const auto count = static_cast<int32_t>(pages.size());
    view().reader = std::make_unique<TextReader>(std::move(pages));
    view().pages.grow(count);
    Globals().document.pageCount = count;
    goTo(1);
}

void TextPages::goTo(int32_t page) { LoadDocumentPage(view(), page); }

}  // namespace kx
