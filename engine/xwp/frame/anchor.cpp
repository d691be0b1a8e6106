/*
 * Ties a frame to the character that stands for it in the text, and measures the frame's place
 * from there. Attaching and detaching change the line's characters together with the frame's
 * m_pAnchorLine and m_nAnchorIndex, and the walks through holders and the offsets rely on that
 * pair. A place is the sum of an origin and an offset in the axes of TextAxes. The origin
 * functions read the frame's modes and the anchor line, so updateAnchorOffsets settles the modes
 * before it measures. Walks up through holders stop after kMaxNesting steps, the search for
 * footnotes at frames it has already seen.
 */
#include "engine/xwp/frame/anchor.h"

#include <algorithm>
#include <unordered_set>

#include "engine/common/scoped_value.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/endless_page.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"

namespace kx {

// In a damaged file a frame may be anchored in itself.
static constexpr int kMaxNesting = 100;

// ---- The anchor

static bool IsAnchorOf(const CTextChar* cell, const CFrame& frame) {
    return cell && cell->code == frame.getId() && cell->getKind() == CharKind::anchor;
}

void attachAnchor(CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    CLocation place;
    if (document && !document->m_bSlides && frame.isInline() && mapPointToText(frame, place)) {
        attachAnchorAt(frame, place.line, place.index);
    }
}

bool attachAnchorAt(CFrame& frame, CLine* line, int32_t index) {
    CWpDocument* document = frame.getOwnerDocument();
    if (!document || !line || index < 0) return false;
    if (frame.m_pAnchorLine == line && frame.m_nAnchorIndex == index) return true;
    // The old anchor goes first, because it may be in the same line and the index is limited to
    // what remains. With 5 characters, the anchor at 2 and index 5, detaching leaves 4 characters
    // and the new anchor goes to 4, the end.
    detachAnchor(*document, frame);
    index = std::min(index, line->getCharCount());
    // The anchor takes the look of the character before it, at the start of the line that of the
    // first character, and 0 if there is none.
    const CTextChar* neighbour = line->getChar(std::max(index - 1, 0));
    const int32_t look = neighbour ? neighbour->attrIndex : 0;
    insertCharAt(*document, *line, index, CTextChar::make(frame.getId(), look, CharKind::anchor, 0),
                 Undo::unrecorded);
    // mayHoldAnchors goes by this flag once the line is laid out and placed. Without it, searches
    // would pass over the new anchor.
    line->m_Holds.anchors = true;
    frame.m_pAnchorLine = line;
    frame.m_nAnchorIndex = index;
    return true;
}

void detachAnchor(CWpDocument& document, CFrame& frame) {
    CLine* line = frame.m_pAnchorLine;
    // The character is compared with the frame before anything is deleted, so an index that no
    // longer fits removes no other character. The frame then keeps its line, and the observer
    // hears nothing.
    if (!line || !IsAnchorOf(line->getChar(frame.m_nAnchorIndex), frame)) return;
    deleteChars(document, *line, frame.m_nAnchorIndex, 1, Undo::unrecorded);
    frame.m_pAnchorLine = nullptr;
    document.observer().onFrameUnanchored(frame, *line);
}

bool mayHoldAnchors(const CLine& line) {
    // The flag decides only for a line that is laid out and placed. Before that the answer is yes
    // for any line with characters, and the caller has to look through them.
    return !line.m_Chars.isEmpty() && (line.m_Holds.anchors || line.m_bNeedsLayout || !line.isPlaced());
}

CTextChar adoptAnchoredFrame(CWpDocument& document, std::unique_ptr<CFrame> frame, int32_t attrIndex) {
    // Both are read before the frame is moved into the list, as the pointer is empty afterwards.
    const int32_t id = frame->getId(), key = frame->m_nZOrderKey;
    document.m_Frames.insertByZOrder(std::move(frame), key);
    return CTextChar::make(id, attrIndex, CharKind::anchor, 0);
}

void rebindAnchors(CWpDocument& document, CLine& line) {
    // The characters are what counts here, and the fields of the frames are overwritten from them.
    // A frame whose anchor has left the line is not touched: it keeps its old line until the line
    // that has the anchor now is rebound too.
    for (int32_t i = 0; i < line.getCharCount(); ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&document);
        if (!frame) continue;
        frame->m_pAnchorLine = &line;
        frame->m_nAnchorIndex = i;
    }
}

// ---- After a frame was moved

bool mapPointToText(const CFrame& frame, CLocation& location) {
    const CWpDocument* document = frame.getOwnerDocument();
    if (!document || !frame.m_pPage) return false;
    DocumentObserver& editor = document->observer();
    if (!editor.locateText(*frame.m_pPage, frame.m_rcFrame.topLeft(), location)) return false;
    const CFrame* holder = location.line->getFrame();
    if (!holder || !holder->m_bVerticalText) return true;
    // Lines of vertical text follow each other from the right, so a frame begins at its top right
    // corner there. The first lookup served to find out which frame holds the text, and its result
    // is replaced.
    return editor.locateText(*frame.m_pPage, {frame.m_rcFrame.right, frame.m_rcFrame.top}, location);
}

bool anchorMoved(const CFrame& frame) {
    CLocation place;
    // With no text below the frame the answer is yes as well, so callers can't take it to mean
    // that a new place exists.
    if (!mapPointToText(frame, place)) return true;
    return (frame.isInline() ? place.line : place.line->getLayoutStartLine()) != frame.m_pAnchorLine;
}

namespace {

// Where a line starts in its frame if nothing is in its way.
int32_t UnhinderedStart(const CParaAttr& attr, const CLine& line) {
    // With an inset of 100, a left indent of 400 and a first indent of -200, the first line of the
    // paragraph starts at 300 and the others at 500.
    const int32_t indent = WrapAdd(attr.leftIndent, line.m_bParaStart ? attr.firstIndent : 0);
    return WrapAdd(line.getFrame()->m_rcTextInset.left, indent);
}

// Whether an object in its way moved the start of the line away from its indent, and the frame goes along.
bool IsPushedAside(const CWpDocument& document, const CFrame& frame, const CLine& line) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const DocumentFilter* file = document.m_pDocFilter.get();
    if (file && !file->pushesDrawings()) return false;
    // Centred, right-aligned and right-to-left lines are left out, since their first position
    // differs from the indent without any object in the way.
    return frame.m_nWrapMode == WrapMode::none && line.m_bPositionsValid && !line.m_Positions.empty() &&
           attr.align != ParaAlign::right && attr.align != ParaAlign::center && !attr.rightToLeft &&
           line.m_Positions[0] != UnhinderedStart(attr, line);
}

bool hasWrappedObject(const CWpDocument& document, const CLine& line) {
    return std::any_of(line.m_Chars.begin(), line.m_Chars.end(), [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        return frame && !frame->isInline() && frame->m_nWrapMode != WrapMode::none;
    });
}

// These two are measured from the corner of the frame that holds the line.

int32_t HorzOriginInText(const CWpDocument& document, const CFrame& frame, const CLine& line,
                         const CFrame& holder) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t textLeft = holder.m_rcTextInset.left;
    if (document.m_bCompatLayout && frame.m_nHorzRelative == HorzRelative::column) {
        return IsPushedAside(document, frame, line) ? line.m_Positions[0] : textLeft;
    }
    // The origin is the anchor character's position, but only if that is beyond the start of the
    // text. With an inset of 100 and an indent of 400, an anchor at 900 gives 900, while one at
    // 500 is at the very start and gives 100. Without valid positions the inset has to do.
    const auto index = static_cast<size_t>(frame.m_nAnchorIndex);
    if (!line.m_bPositionsValid || index >= line.m_Positions.size()) return textLeft;
    const int32_t position = line.m_Positions[index];
    return UnhinderedStart(attr, line) < position ? position : textLeft;
}

// `textTop` is where the holder's text begins.
int32_t VertOriginInText(const CWpDocument& document, const CLine& line, const CFrame& holder,
                         int32_t textTop) {
    const bool isShifted = holder.m_nTextAnchor != TextAnchor::top;
    const CLine* previous = line.getPrevInList();
    if (!previous) {
        // A wrapped object may have moved the very line it is anchored in, so the top of such a
        // line is no origin for it.
        const bool isPlaced = !line.m_bNeedsLayout && !hasWrappedObject(document, line);
        return isPlaced && (isShifted || holder.m_nType == FrameType::body)
                   ? line.getTop()
                   : WrapAdd(textTop, getRiseOverTop(document, line));
    }
    // Taken from the line before, so this line need not be laid out yet. A baseline of 1000, a
    // descent of 200 and a spacing of 100 give 1300.
    int32_t top =
        WrapAdd(WrapAdd(previous->m_nBaseline, previous->m_nDescent), getSpacingBelow(document, *previous));
    if (isShifted) top = WrapSub(top, holder.getFirstLine()->getTop());
    // No new page separates the two texts here, so their objects need room between them. If those
    // above reach 300 below their text and one of this line is 200 above its paragraph, the origin
    // goes down by 500.
    if (document.m_bContinuousView && previous->endsWithBreak()) {
        top = WrapAdd(top, WrapAdd(getObjectsBottom(document, *previous), getObjectRise(document, line)));
    }
    return top;
}

// How far a page's header reaches into a column.
int32_t headerOverlap(const CPage& page, const CFrame& column) {
    // A header that ends at 1500 over a column that begins at 1200 gives 300, one that ends above
    // the column gives 0.
    const CFrame* header = page.getHeaderFrame();
    return header ? std::max(WrapSub(header->m_rcFrame.bottom, column.m_rcFrame.top), 0) : 0;
}

}  // namespace

// Only a body column with vertical text on a page turns the axes. For vertical text in other
// frames, such as text boxes, m_pageWidth stays empty and both conversions return the rectangle as
// it is.
TextAxes::TextAxes(const CFrame* holder) {
    if (holder && holder->m_nType == FrameType::body && holder->m_bVerticalText && holder->m_pPage)
        m_pageWidth = holder->m_pPage->m_Size.width;
}

// On a page 10000 wide, the rectangle from (7000, 500) to (9000, 1500) becomes (500, 1000) to
// (1500, 3000): x runs down the page, y from its right edge to the left. toPage takes it back to
// the same four numbers.
VxRect TextAxes::toText(const VxRect& onPage) const {
    if (!isVertical()) return onPage;
    return {onPage.top, WrapSub(*m_pageWidth, onPage.right), onPage.bottom,
            WrapSub(*m_pageWidth, onPage.left)};
}

VxRect TextAxes::toPage(const VxRect& inText) const {
    if (!isVertical()) return inText;
    return {WrapSub(*m_pageWidth, inText.bottom), inText.left, WrapSub(*m_pageWidth, inText.top),
            inText.right};
}

std::optional<int32_t> getHorzOrigin(const CFrame& frame, CLine* line) {
    const CFrame* holder = line ? line->getFrame() : nullptr;
    const TextAxes axes(holder);
    const CPage* page = holder && holder->m_pPage ? holder->m_pPage : frame.m_pPage;
    // Lines of vertical text begin at the top of the page, so the top margin is the one before
    // their start.
    const int32_t margin = !page ? 0 : axes.isVertical() ? page->m_Setup.marginTop : page->m_Setup.marginLeft;
    const int32_t start = holder ? axes.toText(holder->m_rcFrame).left : margin;
    switch (frame.m_nHorzRelative) {
        case HorzRelative::page:
            return 0;
        case HorzRelative::margin:
            return margin;
        case HorzRelative::character:
            return start;
        case HorzRelative::column:
        case HorzRelative::text:
            break;
    }
    const CWpDocument* document = holder ? holder->getOwnerDocument() : nullptr;
    if (!document) return std::nullopt;
    const bool isOwnLine = frame.m_nHorzRelative == HorzRelative::text;
    // An offset from the text belongs to the line with the anchor, one from the column to the line
    // where the layout of its paragraph starts.
    const CLine& base = isOwnLine ? *line : *line->getLayoutStartLine();
    return WrapAdd(start, HorzOriginInText(*document, frame, base, *holder));
}

// The web layout has only one endless page, so frames that are placed relative to a page would all be at its
// top.
static bool IsPlacedOnAbsentPage(const CFrame& frame, const CLine* line) {
    const CWpDocument* document = line ? line->getDocument() : nullptr;
    if (!document || !getPaperOfEndlessPage(*document)) return false;
    // In a cell or text box the top of the column is still there to measure from, so only the body
    // column counts as lost with its page.
    const bool isInColumn =
        frame.m_nVertRelative == VertRelative::column && line->getFrame()->m_nType == FrameType::body;
    return isInColumn || frame.m_nVertRelative == VertRelative::page ||
           frame.m_nVertRelative == VertRelative::margin;
}

// Below the top of its page.
static int32_t DepthOnAbsentPage(const CWpDocument& document, const CFrame& frame) {
    const CPage* page = document.m_Pages.getPage(1);
    // An offset from the margin or column gets the top margin added, so that it can be compared
    // with one from the page's edge.
    const bool isInMargins = page && frame.m_nVertRelative != VertRelative::page;
    return WrapAdd(isInMargins ? page->m_Setup.marginTop : 0, frame.m_nPosY);
}

// The paragraph's frames begin at its top, as far below each other as on their page. They keep their offsets
// for when the pages come back.
static int32_t DepthBelowFirstFrame(const CFrame& frame, CLine& line) {
    const CWpDocument& document = *line.getDocument();
    // With a top margin of 1440, a frame 2000 below the page's edge and one 1000 below the margin
    // are at depths 2000 and 2440. The first gets 0 and the second 440. The frame's own depth is
    // where the minimum starts, so the result is not negative.
    const int32_t own = DepthOnAbsentPage(document, frame);
    int32_t first = own;
    for (const CLine* at = line.getParaFirstLine(); at; at = at->m_bParaEnd ? nullptr : at->getNextLine()) {
        if (!mayHoldAnchors(*at)) continue;
        for (const CTextChar& cell : at->m_Chars) {
            const CFrame* other = cell.getAnchoredFrame(&document);
            if (other && !other->isInline() && IsPlacedOnAbsentPage(*other, &line))
                first = std::min(first, DepthOnAbsentPage(document, *other));
        }
    }
    return WrapSub(own, first);
}

std::optional<int32_t> getVertOrigin(const CFrame& frame, CLine* line) {
    const CFrame* holder = line ? line->getFrame() : nullptr;
    if (IsPlacedOnAbsentPage(frame, line)) {
        const int32_t paragraph =
            VertOriginInText(*line->getDocument(), *line->getLayoutStartLine(), *holder, 0);
        // The offset is taken off here because callers add it to the origin. With the column at
        // 1000, the paragraph at 300, a depth of 440 and an offset of 1000 the origin is 740, and
        // the frame ends up at 1740.
        return WrapSub(WrapAdd(WrapAdd(holder->m_rcFrame.top, paragraph), DepthBelowFirstFrame(frame, *line)),
                       frame.m_nPosY);
    }
    const TextAxes axes(holder);
    const CPage* page = holder && holder->m_pPage ? holder->m_pPage : frame.m_pPage;
    // Lines of vertical text follow each other from the right edge, so the right margin is the one
    // before the first of them.
    const int32_t margin = !page               ? 0
                           : axes.isVertical() ? page->m_Setup.marginRight
                                               : page->m_Setup.marginTop;
    const int32_t top = holder ? axes.toText(holder->m_rcFrame).top : margin;
    const bool isBelowHeader = page && holder && holder->m_nType == FrameType::body && !axes.isVertical();
    const int32_t overlap = isBelowHeader ? headerOverlap(*page, *holder) : 0;
    switch (frame.m_nVertRelative) {
        case VertRelative::page:
            return 0;
        case VertRelative::margin:
            // A header that reaches into the column pushes the margin's edge down. With margin and
            // column at 1440 and the header's bottom at 1800, the overlap is 360 and the origin
            // 1800.
            return overlap > 0 ? WrapAdd(top, overlap) : margin;
        case VertRelative::column:
            return WrapAdd(top, overlap);
        case VertRelative::paragraph:
        case VertRelative::line:
            break;
    }
    const CWpDocument* document = holder ? holder->getOwnerDocument() : nullptr;
    if (!document) return std::nullopt;
    const bool isOwnLine = frame.m_nVertRelative == VertRelative::line;
    const CLine& base = isOwnLine ? *line : *line->getLayoutStartLine();
    // The overlap matters only for a first line that is not measured by its own top. Lower lines
    // get their place from the baseline above them.
    return WrapAdd(top, VertOriginInText(*document, base, *holder, overlap));
}

// A line before the table in the same frame, a section that starts here or the start of the
// document leaves room for the paragraph. Otherwise the table is the first in its frame, and the
// break must belong to the line before: a break of the table's own would leave the paragraph
// behind on the previous page.
bool hasPlaceBeforeTable(const CLine& table) {
    const CLine* before = table.getPrevLine();
    if (table.getPrevInList() || table.m_pSection || !before) return true;
    return before->endsWithPageBreak() &&
           !table.getDocument()->m_ParaAttrPool.get(table.m_nParaAttr).pageBreakBefore;
}

void updateAnchorOffsets(CFrame& frame) {
    if (frame.isInline()) return;
    frame.m_nInlineAlign = InlineAlign::none;  // or it would go back there
    CLine* line = frame.m_pAnchorLine;
    const CWpDocument* document = line ? line->getDocument() : nullptr;
    // The origin would move with the text.
    if (document && document->m_bCompatLayout && frame.m_nHorzRelative == HorzRelative::column &&
        IsPushedAside(*document, frame, *line->getLayoutStartLine()))
        frame.m_nHorzRelative = HorzRelative::page;
    // On the endless page the origin is worked out from m_nPosY itself, so no new offset could be
    // measured against it. The mode has to change before getVertOrigin is called.
    if (IsPlacedOnAbsentPage(frame, line)) frame.m_nVertRelative = VertRelative::paragraph;
    const VxRect place = TextAxes(line ? line->getFrame() : nullptr).toText(frame.m_rcFrame);
    // The reverse of what computeAnchoredFrameRect adds up: a left edge at 2500 with the origin at
    // 1800 gives an offset of 700. Without an origin the old offset stays.
    if (auto origin = getHorzOrigin(frame, line)) frame.m_nPosX = WrapSub(place.left, *origin);
    if (auto origin = getVertOrigin(frame, line)) frame.m_nPosY = WrapSub(place.top, *origin);
}

void hangInParagraph(CFrame& frame, const CLocation& place) {
    // The new place is only set for the duration of this call. attachAnchorAt, which comes later,
    // needs the old line and index to find and remove the old anchor.
    const ScopedValue line(frame.m_pAnchorLine, LinePointer(place.line));
    const ScopedValue index(frame.m_nAnchorIndex, place.index);
    frame.m_nHorzRelative = HorzRelative::column;
    frame.m_nVertRelative = VertRelative::paragraph;
    // The modes must be set by now, as the offsets are measured for them. In compatible layout the
    // horizontal one may still become page here, if an object pushed the line aside.
    updateAnchorOffsets(frame);
}

// ---- The frames around an anchor

namespace {

// The frame around a cell is that of its table, around any other the one with its anchor.
CFrame* getAnchorHolder(const CFrame& frame) {
    if (frame.m_nType == FrameType::cell) return frame.m_pCell ? frame.m_pCell->getTableFrame() : nullptr;
    return frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
}

// Climbs from holder to holder until one is accepted. The frame itself is not offered to `accept`,
// and the accepted holder need not be inline, but a floating frame on the way ends the search.
// Cells are exempt from that test, since they belong to a table and have no anchor of their own.
template <typename Accept>
bool IsInlineWithin(const CFrame& frame, Accept accept) {
    const CFrame* at = &frame;
    for (int depth = 0; depth < kMaxNesting; ++depth) {
        if (at->m_nType != FrameType::cell && !at->isInline()) return false;
        at = getAnchorHolder(*at);
        if (!at) return false;
        if (accept(*at)) return true;
    }
    return false;
}

}  // namespace

bool isAnchoredWithin(const CFrame& frame, const CFrame& target) {
    return IsInlineWithin(frame, [&](const CFrame& holder) { return &holder == &target; });
}

bool isAnchoredInBodyText(const CFrame& frame) {
    return IsInlineWithin(frame, [](const CFrame& holder) {
        return holder.m_nType == FrameType::body || holder.m_nType == FrameType::noteArea ||
               holder.m_nType == FrameType::header || holder.m_nType == FrameType::footer;
    });
}

CFrame* findAnchoringBodyFrame(const CFrame& frame, CLocation* anchor) {
    const CFrame* at = &frame;
    for (int depth = 0; at && at->m_nType != FrameType::body && depth < kMaxNesting; ++depth) {
        CFrame* holder = getAnchorHolder(*at);
        if (holder && holder->m_nType == FrameType::body) {
            // This is the anchor of the outermost frame below the column. For a picture in a table
            // cell the walk goes over the cell to the table's frame, and the table's anchor is
            // returned. Unlike IsInlineWithin, it also passes through floating frames.
            if (anchor) anchor->set(at->m_pAnchorLine, at->m_nAnchorIndex);
            return holder;
        }
        at = holder;
    }
    return nullptr;
}

const CFrame& getOutermostFrame(const CFrame& frame) {
    const CFrame* at = &frame;
    for (int depth = 0; depth < kMaxNesting; ++depth) {
        const CFrameList* list = at->getOwnerList();
        // A frame in a group goes to the group first, and only one outside of groups to the frame
        // with its anchor.
        const CFrame* holder = list && list->getGroup() ? list->getGroup() : getAnchorHolder(*at);
        if (!holder) break;
        at = holder;
    }
    return *at;
}

// ---- For the layout

namespace {

// Goes down from a table or text box through its lines to the frames anchored there, and collects
// the references on the way. Offsets are meant for the composed line m_line of m_holder, so one
// object serves one line only.
class FootnoteSearch {
public:
    FootnoteSearch(const CWpDocument& document, const CFrame& holder, const CLine& line)
        : m_document(document), m_holder(holder), m_line(line) {}

    void search(const CFrame& frame) {
        // A frame that was seen before is skipped, which ends loops and also keeps its references
        // from being added twice.
        if (!m_known.insert(&frame).second) return;
        if (const CTable* table = frame.getTable()) {
            for (const CFrame* cell : table->getCellFrames()) search(*cell);
        }
        if (frame.m_nType != FrameType::cell && frame.m_nType != FrameType::textBox) return;
        for (CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
            const LineContent& holds = line->m_Holds;
            // A line with a table is searched even without references of its own, because the
            // cells may have some.
            const bool hasTable = holds.table || holds.continuesTable || holds.tableContinuesNext;
            if (holds.footnoteRefs || hasTable) searchLine(frame, *line);
        }
    }

    std::vector<FootnoteRef> found;

private:
    void searchLine(const CFrame& frame, CLine& line) {
        for (int32_t i = 0; i < line.getCharCount(); ++i) {
            const CTextChar& cell = *line.getChar(i);
            if (cell.getKind() == CharKind::note && cell.getSubKind() == kFootnoteRef) {
                add({cell.code, getOffset(frame, line), &line, i});
            } else if (const CFrame* anchored = cell.getAnchoredFrame(&m_document)) {
                search(*anchored);
            }
        }
    }

    void add(const FootnoteRef& reference) {
        // The list stays sorted while it grows. After 1 and 3, a 2 goes between them, and another
        // 3 behind the first.
        auto behind =
            std::upper_bound(found.begin(), found.end(), reference,
                             [](const FootnoteRef& a, const FootnoteRef& b) { return a.number < b.number; });
        found.insert(behind, reference);
    }

    int32_t getOffset(const CFrame& frame, const CLine& line) const {
        const CFrame* hanging = frame.m_nType == FrameType::cell ? getAnchorHolder(frame) : &frame;
        // Only what hangs directly from the composed line has a depth of its own. For a cell that
        // is decided by its table's frame. References nested deeper count at the baseline of the
        // composed line.
        if (!hanging || hanging->m_pAnchorLine != &m_line) return m_line.m_nBaseline;
        const VxRect &inner = frame.m_rcFrame, &outer = m_holder.m_rcFrame;
        const int32_t bottom = getLineBottom(frame, line);
        if (m_holder.m_bVerticalText) {
            // Measured from the right edge leftwards. With that edge at 9000, a frame of
            // horizontal text whose left edge is at 6000 counts with its full extent, 3000. In
            // vertical text that begins at 8000, a line bottom of 500 gives 1500.
            return WrapSub(outer.right, frame.m_bVerticalText ? WrapSub(inner.right, bottom) : inner.left);
        }
        // With the holder's top at 1000, the frame's at 1600 and a line bottom of 300 the offset
        // is 900. Vertical text in a horizontal holder counts from the top of its frame.
        return WrapAdd(WrapSub(inner.top, outer.top), frame.m_bVerticalText ? 0 : bottom);
    }

    const CWpDocument& m_document;
    const CFrame& m_holder;
    const CLine& m_line;
    std::unordered_set<const CFrame*> m_known;  // in a damaged file a frame may be anchored in itself
};

}  // namespace

std::vector<FootnoteRef> collectFootnoteRefs(const CWpDocument& document, const CFrame& frame,
                                             const CFrame& holder, const CLine& line) {
    FootnoteSearch footnotes(document, holder, line);
    footnotes.search(frame);
    // A member is not moved by a plain return, so without std::move the list would be copied.
    return std::move(footnotes.found);
}

bool getWrapAnchorRect(const CWpDocument& document, const CFrame& table, VxRect& rect) {
    constexpr int32_t kLowTable = 200;
    const bool isLow = WrapSub(rect.bottom, rect.top) < kLowTable;
    // The cells are fetched only for a table lower than kLowTable, and of these only the first
    // line of the first cell is looked at.
    const std::vector<CFrame*> cells =
        table.getTable() && isLow ? table.getTable()->getCellFrames() : std::vector<CFrame*>();
    CLine* line = cells.empty() ? nullptr : cells.front()->getFirstLine();
    if (!line) return false;
    for (const CTextChar& cell : line->m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (!frame || frame->isInline() || frame->m_nWrapMode == WrapMode::none) continue;
        // The first wrapped object decides, and any after it are ignored. The rectangle is changed
        // only when the result is true.
        rect.unite(computeAnchoredFrameRect(*frame, *line));
        return true;
    }
    return false;
}

}  // namespace kx
