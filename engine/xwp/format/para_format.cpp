/*
 * Changes the attributes and styles of target paragraphs, and the text anchor and direction of
 * target frames. A paragraph command passes a CParaFormat, whose mask names the fields that count,
 * to applyParagraphChange, which merges it into the pooled attribute of each paragraph, records
 * the old state and lays out the range. Styles go through the same kind of ranges and may add a
 * list afterwards. Frame settings take another way: ChangeFrames swaps a list of wanted values
 * with the present ones, and the same swap serves undo and redo.
 */
#include "engine/xwp/format/para_format.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

std::vector<CLine*> getSelectedParagraphs(const CRange& range) {
    std::vector<CLine*> paragraphs = getParagraphs(range);
    if (paragraphs.size() > 1 && leavesOutLastParagraph(range)) paragraphs.pop_back();
    return paragraphs;
}

// At least one inline table is needed, and beside it no plain text and no other frame. An empty
// paragraph therefore gives false, while line breaks do no harm.
bool holdsOnlyTable(const CWpDocument& document, CLine& first) {
    bool hasTable = false;
    const CLine* last = first.getParaLastLine();
    for (const CLine* line = &first; line; line = line == last ? nullptr : line->getNextLine())
        for (const CTextChar& cell : line->m_Chars) {
            const CFrame* frame = cell.getAnchoredFrame(&document);
            const bool isTable = frame && frame->getTable() && frame->isInline();
            if (!isTable && !IsLineBreakChar(cell) && (frame || IsPlainTextCharacter(cell))) return false;
            hasTable |= isTable;
        }
    return hasTable;
}

// ---- Attributes

CParaAttr swapSlideIndents(const CWpDocument& document, CParaAttr attr) {
    // This is its own inverse, as the direction is not touched: for right-to-left text 0 left and
    // 20 right become 20 and 0, and a second call restores them.
    if (document.m_bSlides && attr.rightToLeft) std::swap(attr.leftIndent, attr.rightIndent);
    return attr;
}

// A space that is asked for alone is seen beside any neighbour.
static int32_t WithChange(CWpDocument& document, const CLine& first, const CParaFormat& change) {
    CParaAttr attr = document.m_ParaAttrPool.get(first.m_nParaAttr);
    uint32_t fields = change.mask;
    // If the change sets the space between as well, both spaces are merged below as plain values.
    // Otherwise setSeenSpace works them out, and their bits are cleared so that applyMasked does
    // not overwrite its result.
    if (!(fields & kMaskSpaceBetween))
        for (const auto& [field, side] :
             {std::pair(kMaskSpaceBefore, kSpaceBefore), {kMaskSpaceAfter, kSpaceAfter}})
            if (fields & field) {
                setSeenSpace(document, first, side, change.attr.*side.length, attr);
                fields &= ~field;
            }
    // A paragraph that is turned keeps the indents of its start and its end: items of lists stay as deep.
    if ((change.mask & kMaskRightToLeft) && change.attr.rightToLeft != attr.rightToLeft) {
        // Done before the merge, so that an indent in the same change still wins. Turned to
        // right-to-left, 20 left and 0 right are stored as 0 and 20; on a slide the change then
        // sees 20 and 0 again.
        attr.rightToLeft = change.attr.rightToLeft;
        std::swap(attr.leftIndent, attr.rightIndent);
    }
    CParaFormat merged{swapSlideIndents(document, attr)};
    merged.applyMasked(change, fields);
    return document.m_ParaAttrPool.findOrAdd(swapSlideIndents(document, merged.attr));
}

// A text box of a slide grows away from the side to which its text is aligned, and undo puts it back.
static void RecordPlace(CWpDocument& document, const CFrame& box, const VxRect& before) {
    CUndoManager* history = GetHistory(document);
    if (!history || !document.m_bSlides || !movesBackOntoPage(box) || box.m_rcFrame == before) return;
    // The record keeps an id, not a pointer, and looks the frame up on each run. Its runs
    // alternate: undo sets the old rectangle, redo just flips the flag and leaves the growing to
    // the layout.
    history->addRecord(UndoType::paraFormat,
                       MakeSwapRecord([=, id = box.getId(), isUndo = true](CWpDocument& edited) mutable {
                           CFrame* found = edited.findFrameById(id);
                           if (found && isUndo) found->setRect(before);
                           isUndo = !isUndo;
                           return found != nullptr;
                       }));
}

bool applyParagraphChange(CWpDocument& document, const CParaFormat& change) {
    if (change.mask == 0 || !IsEditable(document)) return false;
    const UndoGroup step(document);
    bool isChanged = false;
    const bool hasText = formatTargetRanges(document, UndoType::paraFormat, [&](const CRange& range) {
        const std::vector<CLine*> paragraphs = getSelectedParagraphs(range);
        // What is between lines and at their ends is for the text in a table, not for the table. So is what
        // fills the lines.
        const auto changed = [&](CLine* first) {
            // A copy, because the limits for a table's paragraph must not reach the others of the
            // range. Selected alone, it takes all fields except alignments after center in
            // ParaAlign; among others it takes just alignment and direction.
            CParaFormat own = change;
            if (holdsOnlyTable(document, *first)) {
                if (paragraphs.size() > 1) own.mask &= kMaskAlign | kMaskRightToLeft;
                if (own.attr.align > ParaAlign::center) own.mask &= ~kMaskAlign;
            }
            return WithChange(document, *first, own);
        };
        const auto isSet = [&](CLine* first) { return changed(first) == first->m_nParaAttr; };
        // Equal attributes share a pool index, so comparing indexes is enough. A range without a
        // difference gets no record and no layout.
        if (std::ranges::all_of(paragraphs, isSet)) return;
        isChanged = true;
        recordParagraphs(document, UndoType::paraFormat, *paragraphs.front(), *paragraphs.back());
        const CFrame& box = *paragraphs.front()->getFrame();
        const VxRect place = box.m_rcFrame;
        for (CLine* first : paragraphs) {
            ParagraphHead head(*first);
            // Worked out anew for each paragraph, after those above it were written, since a seen
            // space can depend on the neighbour. The head carries the other values over.
            head.paraAttr = changed(first);
            head.applyTo(*first);
        }
        layOutEdit(document, {{paragraphs.front(), 0}, {paragraphs.back()->getParaLastLine(), 0}});
        RecordPlace(document, box, place);
    });
    if (hasText && !isChanged) noteIdleFormat(document);
    return hasText;
}

bool setAlignment(CWpDocument& document, ParaAlign alignment) {
    CParaFormat change{{}, kMaskAlign};
    change.attr.align = alignment;
    return applyParagraphChange(document, change);
}

bool setLineSpacingRule(CWpDocument& document, LineRule rule) {
    const CLine* line = document.m_Caret->isInText() ? document.m_Caret->getLine() : nullptr;
    if (!line) return false;
    CParaFormat change{*document.m_Caret->getParaAttr(), kMaskLineSpacing};
    CParaAttr& attr = change.attr;
    const LineRule before = std::exchange(attr.lineRule, rule);
    if (before == rule) return applyParagraphChange(document, change);

    // The lines of a slide have their spacing within their boxes, and a single line is a fifth more.
    const bool isSlide = document.m_bSlideText;
    const double single = isSlide ? 120 : 100, value = attr.lineValue;
    double height = std::max(line->getHeight(document), 1);
    // The height without its spacing is needed: a slide's line of 48 has 40 of its own at 120
    // percent, and also with 8 added.
    if (isSlide && before == LineRule::percent) height = height * 100 / std::max(value, 1.0);
    if (isSlide && before == LineRule::add) height = std::max(height - value, 1.0);
    // The distance from line to line under the old rule: a height of 20 gives 30 at 150 percent or
    // with 10 added. For other rules it is the value itself.
    const double whole = before == LineRule::percent ? height * value / 100
                         : before == LineRule::add   ? height + value
                                                     : value;
    // With a height of 20 and a distance of 30, add becomes 150 percent, and percent becomes an
    // addition of 10 or a fixed 30. A fixed value turned into percent gives single spacing, and
    // one below the height an addition of 0.
    attr.lineValue = ToInt(rule == LineRule::percent ? before == LineRule::add ? whole * 100 / height : single
                           : rule == LineRule::add   ? std::max(whole - height, 0.0)
                                                     : whole);
    return applyParagraphChange(document, change);
}

// Compares by trial: each field of a paragraph is put into a copy of the first one's attributes,
// and if that changes the copy, the field leaves the mask. Alignments of left, left and right give
// left, but without kMaskAlign.
CParaFormat gatherParagraphFormat(CWpDocument& document) {
    std::optional<CParaFormat> common;
    forEachTargetRange(document, [&](const CRange& range) {
        for (const CLine* first : getSelectedParagraphs(range)) {
            const CParaFormat own{document.m_ParaAttrPool.get(first->m_nParaAttr)};
            if (!common) common = CParaFormat{own.attr, kMaskAllParaFields | kMaskRightToLeft};
            for (uint32_t field = 1; field <= kMaskRightToLeft; field <<= 1) {
                CParaFormat tried = *common;
                tried.applyMasked(own, field);
                if (tried.attr != common->attr) common->mask &= ~field;
            }
        }
    });
    return common.value_or(CParaFormat{document.m_ParaAttrPool.m_Default, kMaskAllParaFields});
}

// ---- Styles

bool applyStyleById(CWpDocument& document, int32_t styleId) {
    const CStyle* style = document.m_StyleList->findById(styleId);
    if (!IsEditable(document) || !style) return false;
    const bool isForParagraphs = style->styleType == CStyle::Type::paragraph;
    const UndoGroup step(document);
    if (document.m_Caret->isInText() && !document.m_Caret->hasSelection()) recordTypingAttr(document);
    const bool isApplied = formatTargetRanges(document, UndoType::paraFormat, [&](CRange range) {
        range.end = ToEditablePlace(range.end);
        const std::vector<CLine*> paragraphs = getSelectedParagraphs(range);
        // A paragraph style ends at the last paragraph that counts, so one that
        // getSelectedParagraphs dropped is not reached. Other styles keep the end of the range.
        if (isForParagraphs && !paragraphs.empty()) range.end = {paragraphs.back()->getParaLastLine(), 0};
        applyStyleToRange(document, range, styleId);
        layOutEdit(document,
                   {{range.start.line->getParaFirstLine(), 0}, {range.end.line->getParaLastLine(), 0}});
    });
    if (isApplied && isForParagraphs && style->numbering) applyNumberingAlone(document, *style->numbering);
    document.m_Caret->updateTypingAttr();
    return isApplied;
}

bool applyStyleByIndex(CWpDocument& document, int32_t index) {
    const CStyleList& styles = *document.m_StyleList;
    return index >= 0 && index < styles.getCount() &&
           applyStyleById(document, styles.findMeant((*std::next(styles.begin(), index))->id)->id);
}

// ---- Text alignment and direction of frames

namespace {

// Holds the wanted values of a frame before ExchangeEach, and afterwards those that were replaced.
struct FrameTextSetting {
    int32_t frameId;  // the lasting one
    int32_t page;
    TextAnchor anchor;
    uint8_t direction;
    bool isVertical;
    VxRect rect;  // in which a text box goes on growing after undo
};

void ExchangeEach(CWpDocument& document, std::vector<FrameTextSetting>& settings) {
    for (FrameTextSetting& setting : settings) {
        CFrame* first = findLastingFrame(document, setting.frameId, setting.page);
        if (!first) continue;
        // From here the entry has the frame's present values and `wanted` the ones to set, so a
        // second call with the same list reverses the first.
        const FrameTextSetting wanted =
            std::exchange(setting, {setting.frameId, setting.page, first->m_nTextAnchor,
                                    first->m_nTextDirection, first->m_bVerticalText, first->m_rcFrame});
        // On the first run this is the rectangle just read, and no box moves. It matters on undo
        // and redo, when the layout has resized the box.
        if (!first->m_pCell && first->m_rcFrame != wanted.rect) first->setRect(wanted.rect);
        for (CFrame* piece = first; piece; piece = piece->m_pCell ? piece->getNextLinkedFrame() : nullptr) {
            piece->m_nTextAnchor = wanted.anchor;
            piece->m_nTextDirection = wanted.direction;
            piece->m_bVerticalText = wanted.isVertical;
            invalidateFrame(document, piece);
        }
        nameChange(document, *first);
        layOutEdit(document, getWholeText(*first));
    }
}

void Exchange(CWpDocument& document, std::vector<FrameTextSetting>& settings) {
    layOutCellsTogether(document, [&] { ExchangeEach(document, settings); });
}

template <typename Change>
bool ChangeFrames(CWpDocument& document, UndoType type, Change change) {
    if (!IsEditable(document)) return false;
    std::vector<FrameTextSetting> settings;
    for (int32_t id : getTargetFrameIds(document)) {
        const CFrame& frame = *document.findFrameById(id);
        // These are created and destroyed by the layout.
        if (frame.m_nType == FrameType::body || frame.m_nType == FrameType::noteArea) continue;
        change(settings.emplace_back(getLastingId(frame), frame.m_pPage->m_nPageNumber, frame.m_nTextAnchor,
                                     frame.m_nTextDirection, frame.m_bVerticalText, frame.m_rcFrame));
    }
    if (settings.empty()) return false;
    // Must come before the record is made: the list then holds the old values, and the record
    // swaps its own copy again on each undo and redo.
    Exchange(document, settings);
    if (CUndoManager* history = GetHistory(document)) {
        history->addRecord(type, MakeSwapRecord([settings](CWpDocument& in) mutable {
                               Exchange(in, settings);
                               return true;
                           }));
    }
    return true;
}

}  // namespace

bool setFrameVerticalAlignment(CWpDocument& document, TextAnchor anchor) {
    return ChangeFrames(document, UndoType::frameAlignment,
                        [&](FrameTextSetting& setting) { setting.anchor = anchor; });
}

bool setFrameTextDirection(CWpDocument& document, uint8_t flow) {
    // Direction and flag are kept in step: a flow of 1 is horizontal, 2 and above are vertical.
    constexpr uint8_t kFirstVertical = 2;
    return ChangeFrames(document, UndoType::textFlow, [&](FrameTextSetting& setting) {
        setting.direction = flow;
        setting.isVertical = flow >= kFirstVertical;
    });
}

}  // namespace kx
