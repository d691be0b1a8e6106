/*
 * Makes new frames and deep copies of frames, with ids drawn from the document. A new frame is
 * returned to its caller, who owns it until it is put in a list. A copy takes two steps: clone()
 * repeats the frame with its old ids, then CloneAdopter walks through the clone, its members,
 * cells and text, and renumbers them. Frames anchored in the copied text go straight into the
 * document's frame list, next to their originals, while the outermost copy is handed back
 * unlisted.
 */
#include "engine/xwp/frame/create_frames.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

// The order id starts out equal to the id. A shared copy does not pass through here if its source
// has an order id, and so keeps that one.
void giveNewId(CWpDocument& document, CFrame& frame) {
    frame.setId(document.newFrameId());
    frame.m_nOrderId = frame.getId();
}

// CFrame::setPage keeps the pointer to the page but not its number, so the number is recorded
// here.
static void PutOnPage(const CWpDocument& document, CFrame& frame, CPage& page) {
    frame.m_nPageNum = page.m_nPageNumber;
    frame.setPage(document, &page, kAllParts);
}

std::unique_ptr<CFrame> createBareFrame(CWpDocument& document, FrameType type, const VxRect& rect) {
    auto frame = std::make_unique<CFrame>(type);
    giveNewId(document, *frame);
    frame->createContent();
    frame->setRect(rect);
    return frame;
}

// ---- Text

std::unique_ptr<CFrame> createTextFrame(CWpDocument& document, CPage& page, VxRect rect) {
    constexpr int32_t kSlideMinimum = 361;
    auto frame = std::make_unique<CFrame>(FrameType::textBox);
    giveNewId(document, *frame);
    PutOnPage(document, *frame, page);
    const CDrawDefaults& defaults = *document.m_DrawDefaults;
    frame->m_bVerticalText = defaults.m_bVerticalText;
    frame->m_nTextDirection = defaults.m_bVerticalText ? kVerticalEastAsian : 0;
    frame->m_nWrapMode = defaults.m_nWrapMode;
    frame->m_rcWrapDist = defaults.m_rcWrapDist;

    const bool isSlide = document.m_nDocKind == DocumentKind::slides;
    const int32_t minimum = isSlide ? kSlideMinimum : document.m_CharAttrPool.m_Default.size + 1;
    // The sides are put in order first, because the minimum is measured from left and top. A box
    // dragged from 500 back to 100 keeps its width of 400 this way; unordered, its right side
    // would move to 500 plus the minimum. With a minimum of 241, a box from 100 to 150 is widened
    // to 341.
    rect.normalize();
    rect.right = std::max(rect.right, WrapAdd(rect.left, minimum));
    rect.bottom = std::max(rect.bottom, WrapAdd(rect.top, minimum));
    frame->setRect(rect);
    frame->m_pShapeAttr =
        std::make_unique<CPresetShape>(isSlide ? CPresetShape::kTextBox : CPresetShape::kRectangle);
    frame->m_pShapeAttr->m_bUprightBox = true;
    initFrameText(document, *frame);
    return frame;
}

void initFrameText(CWpDocument& document, CFrame& frame, FirstMark mark) {
    if (!frame.getLineList()) frame.setLineList(std::make_unique<CLineList>());
    CLineList& text = *frame.getLineList();
    CLine& line = text.isEmpty() ? *text.append(std::make_unique<CLine>()) : *text.getFirst();
    // A first line that has any character is left as it is, so a frame with text can be passed
    // too.
    if (!line.m_Chars.isEmpty()) return;

    const CCharAttr& look = document.m_CharAttrPool.m_Default;
    // Only a column of the body can end its page; for other frames endsPage gives an ordinary
    // paragraph mark.
    const bool endsPage = mark == FirstMark::endsPage && frame.m_nType == FrameType::body;
    line.m_Chars.add(CTextChar::make(kParagraphMark, document.m_CharAttrPool.findOrAdd(look), CharKind::text,
                                     endsPage ? kPageBreak : 0));
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(document.m_ParaAttrPool.m_Default);
    line.m_nAscent = look.size;
    line.m_nDescent = 0;
    line.m_bParaStart = line.m_bParaEnd = true;
    line.m_bNeedsLayout = true;
}

std::unique_ptr<CFrame> createNoteAreaFrame(CWpDocument& document, CFrame& column, const VxRect& rect) {
    auto area = std::make_unique<CFrame>(FrameType::noteArea);
    giveNewId(document, *area);
    area->m_nLinkId = column.getId();
    column.m_nLinkId = area->getId();
    if (column.m_pPage) PutOnPage(document, *area, *column.m_pPage);
    area->setRect(rect);
    area->m_nWrapMode = WrapMode::topAndBottom;
    area->m_bVerticalText = column.m_bVerticalText;
    area->m_nTextDirection = column.m_bVerticalText ? kVerticalEastAsian : 0;
    const int32_t gap = document.m_FootnoteSettings.gapAbove;
    (column.m_bVerticalText ? area->m_rcWrapDist.right : area->m_rcWrapDist.top) = gap;
    return area;
}

std::unique_ptr<CFrame> createPicturePlaceholderFrame(CWpDocument& document, CPage& page,
                                                      const VxRect& rect) {
    auto frame = std::make_unique<CPictureFrame>();
    giveNewId(document, *frame);
    frame->setRect(rect);
    PutOnPage(document, *frame, page);
    return frame;
}

// ---- Copies

namespace {

// Makes clones independent of their originals.
class CloneAdopter {
public:
    CloneAdopter(CWpDocument& document, CopiedMarks marks) : m_document(document), m_marks(marks) {}

    // The clone must still have the id of its source, which is noted before the new one replaces
    // it: the hyperlink is found by it, and m_copied needs it before the descent into the text,
    // where the same frame may turn up again.
    void adopt(CFrame& clone) {
        const int32_t sourceId = clone.getId();
        m_copied.insert(sourceId);
        if (m_marks == CopiedMarks::shared && clone.m_nOrderId != 0) {
            clone.setId(m_document.newFrameId());
        } else {
            giveNewId(m_document, clone);
        }
        if (clone.m_bHasHyperlink) m_document.m_FieldList->copyFrameHyperlink(sourceId, clone);
        if (const CFrameList* members = clone.getChildren()) {
            for (CFrame& member : *members) adopt(member);
        } else if (CTable* table = clone.getTable()) {
            auto [entry, isNew] = m_tableIds.try_emplace(table->getId());
            // The first part of a table draws a new id and the later parts reuse it. If two parts
            // have id 7 and the first gets 31, the second gets 31 as well.
            table->m_nId = isNew ? entry->second = m_document.newTableId() : entry->second;
            for (CFrame* cell : table->getCellFrames()) adopt(*cell);
        } else if (const CLineList* text = clone.getLineList()) {
            for (CLine& line : *text) {
                // Bookmarks go before the anchors are bound, since each removal shifts the
                // characters behind it and a frame remembers the index of its anchor.
                if (m_marks == CopiedMarks::renewed) renewMarks(line);
                if (mayHoldAnchors(line)) copyAnchoredFrames(line);
            }
        }
    }

private:
    // A bookmark can have only one place, and so can a field, whose text is edited there.
    void renewMarks(CLine& line) {
        for (int32_t i = 0; i < line.getCharCount(); ++i) {
            CTextChar& cell = *line.getChar(i);
            if (cell.getKind() == CharKind::bookmark) {
                // Stepping back makes the loop read this index again, where the next character now
                // stands; of two adjacent bookmarks the second would be missed otherwise.
                line.m_Chars.removeAt(i--);
                line.m_bNeedsLayout = true;
                line.m_bPositionsValid = false;
            } else if (cell.getKind() == CharKind::field && !IsPlainTextCharacter(cell)) {
                // The old id is entered first and stays if the document has no such field. Further
                // characters of the same field find the entry and share the one new field.
                auto [entry, isNew] = m_fieldIds.try_emplace(cell.code, cell.code);
                const CField* field = isNew ? m_document.m_FieldList->findById(cell.code) : nullptr;
                if (field) entry->second = m_document.m_FieldList->addField(field->cloneField()).m_nId;
                cell.code = entry->second;
            }
        }
    }

    void copyAnchoredFrames(CLine& line) {
        for (CTextChar& cell : line.m_Chars) {
            // The copied character still names the original, so this finds the source and not a
            // copy.
            CFrame* source = cell.getAnchoredFrame(&m_document);
            if (!source) continue;
            if (m_copied.contains(source->getId())) {
                // In a damaged file it is anchored in itself, or twice.
                cell = CTextChar(cell.attrIndex, ' ');
                continue;
            }
            std::unique_ptr<CFrame> clone = source->clone();
            // The clone gets its new id before it enters the list, which thus never holds two
            // frames with the id of the source.
            adopt(*clone);
            cell.code = clone->getId();
            m_document.m_Frames.insertAfter(source, std::move(clone));
        }
        rebindAnchors(m_document, line);
    }

    CWpDocument& m_document;
    CopiedMarks m_marks;
    // From the old id of a field to that of its copy. Like the other two, it lasts for the whole
    // copy, through all nested frames.
    std::unordered_map<int32_t, int32_t> m_fieldIds;
    std::unordered_set<int32_t> m_copied;
    std::unordered_map<int32_t, int32_t> m_tableIds;  // parts of one table keep a common id
};

}  // namespace

std::unique_ptr<CFrame> copyFrame(CWpDocument& document, const CFrame& source, CopiedMarks marks) {
    std::unique_ptr<CFrame> copy = source.clone();
    CloneAdopter(document, marks).adopt(*copy);
    return copy;
}

}  // namespace kx
