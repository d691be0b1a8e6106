/*
 * Keeps the single page of the continuous view, page 1 of m_AltPages, whose first column holds the
 * text. A new width or refitted objects mark its lines as pending and clear m_bTailComposed.
 * composeLongPage then goes on from the last composed line to the depth asked for, and sets the
 * flag again when no line is left. The document's own pages exist beside it, so the text can move
 * between the two, and objects can be fitted to either column.
 */
#include "engine/xwp/host/long_page.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/layout/footnote_flow.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// The column of the long page; null in a presentation.
CFrame* ColumnOf(const CWpDocument& document) {
    return document.m_AltPages.getPage(1)->m_pColumns->getFirst();
}

CLine* LastComposedLine(const CFrame& column) {
    return column.getLineList() ? column.getLineList()->getLastComposed() : nullptr;
}

void Resize(CPage& page, int32_t width, int32_t height) {
    page.m_Size.width = width;
    page.m_Size.height = height;
    page.m_Setup.setMargins(page.m_Size, kLongPageMargin, kLongPageMargin, kLongPageMargin, kLongPageMargin);
    if (CFrame* column = page.m_pColumns->getFirst()) column->setRect(page.getBodyRect());
}

// The distance of a frame from the start of the column, as far as that is known without a layout.
int32_t getStart(const CWpDocument& document, const CFrame& frame) {
    // A floating frame starts at its own position, a negative one counting as 0. An inline frame
    // starts at its paragraph's left indent; text before it in the line is not counted.
    if (!frame.isInline()) return std::max(frame.m_nPosX, 0);
    const CLine* line = frame.m_pAnchorLine;
    return line ? document.m_ParaAttrPool.get(line->m_nParaAttr).leftIndent : 0;
}

int32_t getWidthOfObjects(const CWpDocument& document) {
    int32_t width = 0;
    for (const CFrame& frame : document.m_Frames) {
        const CTable* table = frame.getTable();
        const ColumnShare* share = table ? table->getShare() : nullptr;
        // With a share, its limits count instead of the present width: for most 9000 and least
        // 4000, a stated share wants 9000 and any other 4000.
        const int32_t wanted = !share            ? frame.getWidth()
                               : share->isStated ? std::max(share->most, share->least)
                                                 : share->least;
        width = std::max(width, WrapAdd(getStart(document, frame), wanted));
    }
    return width;
}

// What follows the column of the long page gets the width that it has in this one, which may be null.
void FitObjectsTo(const CWpDocument& document, const CFrame* column) {
    const CLineList* text = document.m_bContinuousView ? ColumnOf(document)->getLineList() : nullptr;
    if (text && column) fitObjectsToColumn(document, *text, column->getWidth());
}

// For lines on the long page the caller must also clear m_bTailComposed, because composeLongPage
// returns at once while it is set.
void MarkAllPending(CLineList& lines) {
    for (CLine& line : lines) {
        line.setUnplaced();
        line.m_bNeedsLayout = true;
    }
}

}  // namespace

void setupLongPage(CPage& page) {
    page.m_Setup = GetWpDefaults().pageSetup;
    Resize(page, GetWpDefaults().pageSize.width, kLongPageHeight);
    makeColumnFrames(page);
}

bool fitLongPage(CWpDocument& document, int32_t width) {
    CPage& page = *document.m_AltPages.getPage(1);
    // This leaves at least 452 - 226 = 226 twips between the margins. The test below uses the
    // raised value, so a change from 100 to 300 counts as none.
    width = std::max(width, 4 * kLongPageMargin);
    if (page.m_Size.width == width || !ColumnOf(document)) return false;
    Resize(page, width, page.m_Size.height);
    if (CLineList* lines = ColumnOf(document)->getLineList()) {
        MarkAllPending(*lines);
        fitObjectsToColumn(document, *lines, ColumnOf(document)->getWidth());
    }
    if (const CFrame* notes = page.getNoteAreaFrame(); notes && notes->getLineList())
        MarkAllPending(*notes->getLineList());
    document.m_bTailComposed = false;
    return true;
}

bool refitObjects(CWpDocument& document) {
    const CFrame* column = document.m_bContinuousView ? ColumnOf(document) : nullptr;
    CLineList* lines = column ? column->getLineList() : nullptr;
    if (!lines || !fitObjectsToColumn(document, *lines, column->getWidth())) return false;
    MarkAllPending(*lines);
    document.m_bTailComposed = false;
    return true;
}

int32_t getComposedBottom(const CWpDocument& document) {
    const CFrame* column = ColumnOf(document);
    const CLine* last = column ? LastComposedLine(*column) : nullptr;
    return last ? WrapAdd(column->m_rcFrame.top, last->m_nBaseline) : 0;
}

void composeLongPage(CWpDocument& document, int32_t bottom) {
    // Keeps bottom + kLongPageHeight within 2,000,000,000, which an int32_t can hold.
    constexpr int32_t kDeepest = 2'000'000'000 - kLongPageHeight;
    const CFrame* column = ColumnOf(document);
    if (document.m_bTailComposed || !column) return;
    const CLine* composed = LastComposedLine(*column);
    // If the last line is composed, the function goes on even when that is deep enough: no line
    // follows, so m_bTailComposed gets set below.
    if (composed && composed->m_nBaseline >= bottom && composed != column->getLastLine()) return;

    // The page is kept much longer than its text, so that no text has to move to another page.
    CPage& page = *column->m_pPage;
    bottom = std::min(bottom, kDeepest);
    // Grows the page as soon as less than half of kLongPageHeight would remain below. At the first
    // height of 1,683,800, a bottom of 900,000 needs 1,741,900, so the page becomes 2,583,800
    // long.
    if (page.m_Size.height < bottom + kLongPageHeight / 2)
        Resize(page, page.m_Size.width, bottom + kLongPageHeight);
    CLine* first = composed ? composed->getNextInList() : column->getFirstLine();
    const bool isDone =
        !first || !reflowFrom(document, first, nullptr, {.bottom = bottom, .skipClean = true});
    // At the greatest depth the text counts as composed even if lines remain; otherwise stepLayout
    // would report work forever and finishLoading would not end.
    document.m_bTailComposed = isDone || bottom == kDeepest;
}

void fitOwnPages(CWpDocument& document) {
    constexpr int32_t kNarrowestMargin = 57;  // a millimetre
    constexpr int32_t kLargestPaper = 31680;  // for word processors, at either side
    constexpr uint8_t kOtherPaper = 0;
    CPage& page = *document.m_Pages.getPage(1);
    CPageSetup& setup = page.m_Setup;
    const int32_t needed = std::min(getWidthOfObjects(document), kLargestPaper - 2 * kNarrowestMargin);
    if (needed <= setup.getTextWidth(page.m_Size)) return;
    // Narrower margins come first. On a page 11906 wide, objects of 11000 get margins of 453 and
    // the paper stays. Objects of 12000 get the smallest margin, 57, so the paper grows to 12114,
    // and its height in proportion: 16838 becomes 17132.
    const int32_t margin = std::max((page.m_Size.width - needed) / 2, kNarrowestMargin);
    if (const int32_t width = needed + 2 * margin; width > page.m_Size.width) {
        page.m_Size.height =
            std::min(MulDivRound(page.m_Size.height, width, page.m_Size.width), kLargestPaper);
        page.m_Size.width = width;
        page.m_Size.paperCode = kOtherPaper;
    }
    setup.setMargins(page.m_Size, margin, setup.marginTop, margin, setup.marginBottom);
    if (CFrame* column = page.m_pColumns->getFirst()) column->setRect(page.getBodyRect());
}

void switchPageList(CWpDocument& document, TextPages to) {
    const bool toLongPage = to == TextPages::endless;
    CPage& longPage = *document.m_AltPages.getPage(1);
    CPage* firstPage = document.m_Pages.getPage(1);
    if (document.m_bContinuousView == toLongPage || !firstPage) return;
    CPage& target = toLongPage ? longPage : *firstPage;
    (toLongPage ? *firstPage : longPage).moveBodyTextTo(target);
    document.m_bContinuousView = toLongPage;
    takeFootnotesAlong(document, toLongPage ? document.m_Pages : document.m_AltPages);
    if (CFrame* column = target.m_pColumns->getFirst(); column && column->getLineList()) {
        MarkAllPending(*column->getLineList());
        fitObjectsToColumn(document, *column->getLineList(), column->getWidth());
        for (CFrame* held : column->getHeldFrames(document)) held->m_pPage = &target;
    }
    // Each view has its own sign of pending layout: m_bTailComposed for the long page,
    // m_nRelayoutPage for the others. The sign of the new view is set to pending from the start,
    // that of the old one to done.
    document.m_bTailComposed = !toLongPage;
    document.m_bLayoutComplete = toLongPage;
    document.m_nRelayoutPage = toLongPage ? 0 : 1;
    document.m_CmdEngine->setCurPageNum(1);
    document.m_CmdEngine->updatePages();
}

ObjectsOnOwnPages::ObjectsOnOwnPages(const CWpDocument& document) : m_document(document) {
    const CPage* own = document.m_Pages.getPage(1);
    FitObjectsTo(document, own ? own->m_pColumns->getFirst() : nullptr);
}

// The widths are worked out again from the long page's column, not restored from a copy. The
// document must outlive this object.
ObjectsOnOwnPages::~ObjectsOnOwnPages() { FitObjectsTo(m_document, ColumnOf(m_document)); }

}  // namespace kx
