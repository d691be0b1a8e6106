#include "engine/viewer/text_document/page_text.h"

#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx {
namespace {

// A paragraph becomes a block, so that what is searched may run over the end of a line.
class PageText {
public:
    PageText(CWpDocument& document, MemoObject& pages, MemoPage& shown)
        : m_document(document), m_pages(pages), m_shown(shown) {}

    void add(const CLine& line) {
        if (m_paragraphEnded || line.getFrame() != m_frame) {
            m_block = nullptr;
            m_frame = line.getFrame();
            m_link = -1;
        }
        m_part = nullptr;
        for (int32_t i = 0; i < line.getCharCount(); ++i) addCharacter(line, i);
        m_paragraphEnded = line.m_bParaEnd;
    }

private:
    void addCharacter(const CLine& line, int32_t index) {
        const CTextChar& cell = *line.getChar(index);
        const bool isField = cell.getKind() == CharKind::field;
        if (isField && (cell.getSubKind() & (kFieldStart | kFieldEnd))) {
            m_link = cell.getSubKind() & kFieldStart ? linkOf(cell) : int16_t{-1};
            m_part = nullptr;
            return;
        }
        const bool isText = cell.getKind() == CharKind::text || (isField && cell.getSubKind() & kFieldText);
        if (!isText || cell.code < u' ' || cell.code == kSoftHyphen) return;
        const std::optional<VxRect> place = getCharRangeRect(m_document, line, index, index + 1);
        if (!place) return;
        if (!m_block) {
            m_block = &m_shown.addItem<MemoTextBlock>();
            m_block->m_bIsOverlay = true;
        }
        if (!m_part) {
            m_part = &m_block->addParagraph();
            m_part->m_nLink = m_link;
            m_part->m_Bounds = *place;
        }
        m_part->m_Text += static_cast<char16_t>(cell.code);
        m_part->m_CharRects.push_back(*place);
        m_part->m_Bounds.unite(*place);
    }

    int16_t linkOf(const CTextChar& mark) const {
        const auto* link = dynamic_cast<const CHyperlink*>(m_document.m_FieldList->findById(mark.code));
        if (!link || link->m_nLinkType == LinkType::memo || link->m_strTarget.isEmpty()) return -1;
        return m_pages.internString(link->m_strTarget, 0);
    }

    CWpDocument& m_document;
    MemoObject& m_pages;
    MemoPage& m_shown;
    MemoTextBlock* m_block = nullptr;
    MemoParagraph* m_part = nullptr;  // of one line and one link
    const CFrame* m_frame = nullptr;
    bool m_paragraphEnded = false;
    int16_t m_link = -1;
};

}  // namespace

void AddPageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown) {
    PageText text(document, pages, shown);
    for (const CLine* line : GetReadingLines(document, page)) text.add(*line);
}

}  // namespace kx
