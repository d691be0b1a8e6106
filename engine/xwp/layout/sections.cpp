/*
 * Gives pages the size, margins, columns, header and footer of the section whose text reaches
 * them. The flow state is set first with setFlowState; formatPage then compares section pointers
 * and applies what is new. Headers and footers on pages are copies of frames that the section
 * owns, tied to them by m_nLinkId, and shareHeaderFooter carries an edit back along that link and
 * out to other pages. Continuous sections divide a page into rows of columns: addColumnSet and
 * removeColumnSet change the column frames and m_Setup.rows together, since both must describe the
 * same areas.
 */
#include "engine/xwp/layout/sections.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <ranges>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/page_number.h"

namespace kx {

namespace {

int32_t Magnitude(int32_t length) { return std::abs(Bounded(length)); }

// ---- Margins and columns

std::vector<PageColumn> ColumnsOf(const CSectionBreak& section) {
    const int32_t count = std::clamp(section.columnCount, 1, CPageSetup::kMaxColumns);
    const int32_t gap = count > 1 ? Magnitude(section.columnGap) : 0;
    const int32_t room = section.isVertical
                             ? Bounded(section.pageSize.height) - Magnitude(section.marginTop) -
                                   Magnitude(section.marginBottom)
                             : Bounded(section.pageSize.width) - Magnitude(section.marginLeft) -
                                   Magnitude(section.marginRight);
    // Listed widths count only when there is one for each column; a shorter list falls back to
    // equal columns. Gaps may be fewer: a column without its own takes the common gap.
    const bool isListed = count > 1 && !section.equalWidth && std::ssize(section.columnWidths) >= count;

    std::vector<PageColumn> columns(count);
    for (int32_t i = 0; i < count; ++i) {
        const bool hasGap = isListed && i < std::ssize(section.columnGaps);
        // Equal columns share what the gaps leave: a room of 9000 with three columns and a gap of
        // 600 gives (9000 - 1200) / 3 = 2600 each. The minimum of 1 prevents a zero or negative
        // width when margins and gaps use up the room.
        columns[i].width =
            std::max(isListed ? Bounded(section.columnWidths[i]) : (room - gap * (count - 1)) / count, 1);
        columns[i].spacing = i + 1 == count ? 0 : hasGap ? Magnitude(section.columnGaps[i]) : gap;
    }
    return columns;
}

// The first one is on the right then.
void MirrorColumns(std::vector<PageColumn>& columns) {
    std::ranges::reverse(columns);
    // A spacing belongs to the column before it, so after the reversal each one has to move a
    // place towards the front. Spacings 1, 2, 0 become 0, 2, 1 and then 2, 1, 0.
    for (size_t i = 0; i + 1 < columns.size(); ++i) columns[i].spacing = columns[i + 1].spacing;
    columns.back().spacing = 0;
}

CPageSetup SetupFromSection(const CPage& page, const CSectionBreak& section) {
    CPageSetup setup = page.m_Setup;
    setup.flowDirection = section.isRightToLeft.value_or(page.getDocument()->m_bRightToLeft)
                              ? FlowDirection::rightToLeft
                              : FlowDirection::leftToRight;
    int32_t left = Magnitude(section.marginLeft), right = Magnitude(section.marginRight);
    if (section.mirrorsMargins && getDisplayPageNumber(page) % 2 == 0) std::swap(left, right);
    setup.setMarginsOnly(left, Magnitude(section.marginTop), right, Magnitude(section.marginBottom));
    // Columns of vertical text lie one below the other: each becomes a row of its own with a
    // single column over the full text width. Horizontal text gets one row that holds all columns.
    if (section.isVertical) {
        const PageColumn whole{std::max(Bounded(setup.getTextWidth(section.pageSize)), 1)};
        setup.rows.clear();
        for (const PageColumn& column : ColumnsOf(section))
            setup.rows.push_back({column.width, column.spacing, {whole}});
    } else {
        setup.rows = {{std::max(Bounded(setup.getTextHeight(section.pageSize)), 1), 0, ColumnsOf(section)}};
        if (setup.flowDirection == FlowDirection::rightToLeft) MirrorColumns(setup.rows.front().columns);
    }
    setup.renumberFlow();
    return setup;
}

// Existing frames keep their ids.
void FitColumnsToSetup(CPage& page) {
    // Frames and rectangles are walked in step, adding frames where they run out. Surplus frames
    // are removed without moving their text, so it has to be gathered in the first column before.
    CFrame* column = page.m_pColumns->getFirst();
    for (const VxRect& rect : getColumnRectsInFlowOrder(page.m_Setup)) {
        if (!column) column = &addColumnFrame(page, rect);
        column->m_rcFrame = rect;
        column = column->getNextInList();
    }
    while (column && column->getPrevInList())
        page.m_pColumns->remove(*std::exchange(column, column->getNextInList()));
}

void SetColumnDirection(CPage& page, bool isVertical) {
    // Columns of vertical text may have been shortened for a header or footer.
    if (isVertical || page.m_pColumns->getFirst()->m_bVerticalText) FitColumnsToSetup(page);
    for (CFrame& column : *page.m_pColumns) {
        if (std::exchange(column.m_bVerticalText, isVertical) == isVertical) continue;
        column.m_nTextDirection = isVertical ? kVerticalEastAsian : 0;
        for (CLine* line = column.getFirstLine(); line; line = line->getNextInList())
            line->m_nComposedFor = 0;
    }
}

// addColumnSet took the height of each new row from the last one, so the sum of all is the
// original height: rows of 5000, 3000 and 4000 give 12000. The first row's columns remain for the
// whole page.
void UndoSectionRows(CPage& page) {
    std::vector<PageRow>& rows = page.m_Setup.rows;
    for (; rows.size() > 1; rows.pop_back())
        rows.front().height = WrapAdd(rows.front().height, rows.back().height);
    page.m_bDividedBySections = false;
    FitColumnsToSetup(page);
}

// Facing pages have mirrored margins, those of the first two master pages.
void applyOddEvenMasters(const CWpDocument& document, CPage& page) {
    const bool isOdd = page.m_nPageNumber % 2 == 1;
    const CPage* own = document.m_MasterPages.getPage(isOdd ? 1 : 2);
    const CPage* other = document.m_MasterPages.getPage(isOdd ? 2 : 1);
    // Margins are exchanged only on a page that still has those of the opposite side, as when its
    // number has changed by one. Other margins are taken as the page's own and stay.
    if (!own || !other || page.m_Size != other->m_Size) return;
    CPageSetup& setup = page.m_Setup;
    if (setup.marginLeft != other->m_Setup.marginLeft || setup.marginRight != other->m_Setup.marginRight)
        return;

    const int32_t shift = WrapSub(own->m_Setup.marginLeft, setup.marginLeft);
    setup.marginLeft = own->m_Setup.marginLeft;
    setup.marginRight = own->m_Setup.marginRight;
    for (const CFrameList* frames : {page.m_pColumns.get(), page.m_pPageFrames.get()}) {
        for (CFrame& frame : *frames) frame.m_rcFrame.offset(shift, 0);
    }
}

// ---- Headers and footers

// The height follows from the text, except that of vertical text.
int32_t OwnHeight(const CFrame& frame) { return frame.m_bVerticalText ? frame.getHeight() : 0; }

CFrame* GetPart(const CPage& page, HeaderFooterPart part) {
    return part == kHeaderPart ? page.getHeaderFrame() : page.getFooterFrame();
}

void TakeCopy(CWpDocument& document, CPage& page, HeaderFooterPart part, const CFrame& model) {
    std::unique_ptr<CFrame> copy = copyFrame(document, model, CopiedMarks::shared);
    copy->m_nLinkId = model.getId();
    setHeaderFooter(document, page, part, std::move(copy));
}

// True when the page's own was replaced.
bool TakePart(CWpDocument& document, CPage& page, HeaderFooterPart part, CFrame* model) {
    const CFrame* present = GetPart(page, part);
    // A model needs an id other than 0 before the comparison: setFlowState gives outdated copies a
    // link id of 0, and these would otherwise match and not be replaced.
    if (model && model->getId() == 0) model->setId(document.newFrameId());
    if (model ? present && present->m_nLinkId == model->getId() : !present) return false;
    if (model)
        TakeCopy(document, page, part, *model);
    else
        setHeaderFooter(document, page, part, nullptr);
    return true;
}

bool TakeFurniture(CWpDocument& document, CPage& page, const SectionFurniture& furniture,
                   bool startsSection) {
    // The first page's frame wins over the even one. The chosen frame may be null, and then
    // TakePart removes what the page has.
    auto choose = [&](const HeaderFooterSet& set) {
        if (furniture.titlePage && startsSection) return set.first.get();
        return furniture.evenAndOdd && getDisplayPageNumber(page) % 2 == 0 ? set.even.get()
                                                                           : set.normal.get();
    };
    const bool hasNewHeader = TakePart(document, page, kHeaderPart, choose(furniture.headers));
    // The footer's call stands first so that it runs in any case; in the other order a replaced
    // header would skip it.
    return TakePart(document, page, kFooterPart, choose(furniture.footers)) || hasNewHeader;
}

void TakeMasterPage(CPage& page, const CSectionBreak& section, bool startsSection) {
    const int32_t master =
        startsSection && section.firstMasterPage != 0 ? section.firstMasterPage : section.masterPage;
    if (master != 0) page.m_nMasterPage = master;
}

void TakeFormat(CWpDocument& document, CPage& page, const std::shared_ptr<const CSectionBreak>& section) {
    const bool isResized =
        page.m_Size.width != section->pageSize.width || page.m_Size.height != section->pageSize.height;
    page.m_pSection = section;
    page.m_Size = section->pageSize;
    page.m_Setup = SetupFromSection(page, *section);
    page.m_bSetupChanged = true;
    page.m_HeaderSettings.m_nDistance = Magnitude(section->headerDistance);
    page.m_FooterSettings.m_nDistance = Magnitude(section->footerDistance);
    FitColumnsToSetup(page);
    if (isResized) document.observer().onPagesRenumbered(*page.m_pOwnerList, page.m_nPageNumber);
}

}  // namespace

void applySectionBreak(CLine& line) {
    if (line.m_bSectionApplied) return;
    line.m_bSectionApplied = true;
    // The pages compare the pointer to check whether they have the format of the section.
    if (line.m_pSection.use_count() > 1) line.m_pSection = std::make_shared<CSectionBreak>(*line.m_pSection);

    CLine* previous = getPrevNonEmpty(line);
    CTextChar* mark = previous ? previous->m_Chars.getLast() : nullptr;
    // Only a plain paragraph mark without a break takes one. A break that is already there stays,
    // and a section at the start of the text has no mark to change.
    if (!mark || mark->code != kParagraphMark || mark->getKind() != CharKind::text || mark->getSubKind() != 0)
        return;
    const BreakKind kind = line.m_pSection->kind;
    mark->setSubKind(kind == BreakKind::column || kind == BreakKind::continuous ? kColumnBreak : kPageBreak);
}

// findSectionFrame looks in the page's present flow state, so it must run before that is
// overwritten. When the section changes, a frame that is no copy from the old one gets link id 0,
// which makes TakePart replace it.
void setFlowState(CPage& page, FlowState state) {
    for (const HeaderFooterPart part : {kHeaderPart, kFooterPart}) {
        CFrame* own = GetPart(page, part);
        if (own && page.m_Flow.section != state.section && !findSectionFrame(*own)) own->m_nLinkId = 0;
    }
    page.m_Flow = std::move(state);
}

bool formatPage(CWpDocument& document, CPage& page, bool startsSection) {
    if (page.m_pColumns->isEmpty() && !makeColumnFrames(page)) addColumnFrame(page, page.getBodyRect());
    CFrame& first = *page.m_pColumns->getFirst();
    // The later columns are emptied into the first, because the steps below may remove them.
    for (CFrame* column = &first; (column = column->getNextInList());) moveTextToFrame(*column, first);
    if (page.m_bDividedBySections) UndoSectionRows(page);
    if (document.m_PageNumbering->m_bOddEvenMode) applyOddEvenMasters(document, page);

    const std::shared_ptr<const CSectionBreak>& section = page.m_Flow.section;
    if (!section) {
        SetColumnDirection(page, false);
        return false;
    }
    // A page that a reader made keeps its format, unless the section begins or began above it.
    const bool followsSection = startsSection || page.m_pSection || section->kind == BreakKind::continuous;
    // Pages before it may have come or gone.
    const auto isMirrored = [&] {
        return section->mirrorsMargins &&
               SetupFromSection(page, *section).marginLeft != page.m_Setup.marginLeft;
    };
    // applySectionBreak gives each section its own object, so another pointer means another
    // format. Mirrored margins are checked as well: with 1800 left and 1200 right, a page that
    // turned from odd to even needs 1200 at the left but still has 1800.
    const bool isNew = followsSection && (page.m_pSection != section || isMirrored());
    if (isNew) TakeFormat(document, page, section);
    if (followsSection) TakeMasterPage(page, *section, startsSection);
    SetColumnDirection(page, section->isVertical);
    const bool isRefurnished =
        section->furniture && TakeFurniture(document, page, *section->furniture, startsSection);
    if (isNew || isRefurnished) placeHeaderAndFooter(page);
    return isRefurnished;
}

// A header hangs from its distance and grows down, while a footer stands on its distance and grows
// up: on a page of 15840 with a distance of 720 its bottom is 15120. For horizontal text both
// start with no height.
void placeHeaderAndFooter(CPage& page) {
    const VxRect body = page.getBodyRect();
    if (CFrame* header = page.getHeaderFrame()) {
        const int32_t top = page.m_HeaderSettings.m_nDistance;
        header->m_rcFrame = {body.left, top, body.right, WrapAdd(top, OwnHeight(*header))};
    }
    if (CFrame* footer = page.getFooterFrame()) {
        const int32_t bottom = WrapSub(page.m_Size.height, page.m_FooterSettings.m_nDistance);
        footer->m_rcFrame = {body.left, WrapSub(bottom, OwnHeight(*footer)), body.right, bottom};
    }
}

// Columns only shrink here. Before a new layout they need their full height again, which
// SetColumnDirection restores through FitColumnsToSetup.
void shortenVerticalColumns(CPage& page) {
    const CFrame *header = page.getHeaderFrame(), *footer = page.getFooterFrame();
    for (CFrame& column : *page.m_pColumns) {
        if (!column.m_bVerticalText) continue;
        VxRect& rect = column.m_rcFrame;
        if (header) rect.top = std::max(rect.top, header->m_rcFrame.bottom);
        if (footer) rect.bottom = std::min(rect.bottom, footer->getWrapRect().top);
        rect.bottom = std::max(rect.bottom, WrapAdd(rect.top, 1));
    }
}

CLine* findSectionStart(CLine* line) {
    while (line && !line->m_pSection) line = line->getPrevLine();
    return line;
}

// What applies only to the start of a section is dropped: the restart of page numbers, the first
// master page and the title page's header and footer. With kind page, continuesOnPage is false for
// the result.
std::shared_ptr<CSectionBreak> continueSection(const CSectionBreak& section) {
    auto next = std::make_shared<CSectionBreak>(section);
    next->kind = BreakKind::page;
    next->firstPageNumber.reset();
    next->firstMasterPage = 0;
    if (next->furniture) next->furniture->titlePage = false;
    return next;
}

// A page has one size, and its columns one text direction, so a section that differs in either
// needs a new page whatever its kind.
bool continuesOnPage(const CSectionBreak& section, const CPage& page) {
    const CFrame* column = page.m_pColumns->getFirst();
    if (column && column->m_bVerticalText != section.isVertical) return false;
    return (section.kind == BreakKind::continuous || section.kind == BreakKind::column) &&
           section.pageSize.width == page.m_Size.width && section.pageSize.height == page.m_Size.height;
}

// Only left and right edges are compared, since the columns on the page may begin and end at other
// heights. Both sequences must also end together, so two columns do not match three.
bool continuesInColumns(const CSectionBreak& section, const CFrame& first) {
    const CFrame* column = &first;
    for (const VxRect& rect : getColumnRectsInFlowOrder(SetupFromSection(*first.m_pPage, section))) {
        if (!column || column->m_rcFrame.left != rect.left || column->m_rcFrame.right != rect.right)
            return false;
        column = column->getNextInList();
    }
    return !column;
}

CFrame& addColumnSet(CFrame& first, int32_t y, int32_t bottom, const CSectionBreak& section) {
    CPage& page = *first.m_pPage;
    CFrame& last = *page.m_pColumns->getLast();
    for (CFrame* column = &first; column; column = column->getNextInList()) column->m_rcFrame.bottom = y;

    const CPageSetup setup = SetupFromSection(page, section);
    for (const VxRect& rect : getColumnRectsInFlowOrder(setup))
        addColumnFrame(page, {rect.left, y, rect.right, bottom});
    std::vector<PageRow>& rows = page.m_Setup.rows;
    // The new height is taken off the last row, so the total stays the same: with 12000 in one
    // row, a set of 5000 leaves 7000 above it.
    if (!rows.empty()) rows.back().height = WrapSub(rows.back().height, WrapSub(bottom, y));
    rows.push_back({WrapSub(bottom, y), 0, setup.rows.front().columns});
    page.m_Setup.renumberFlow();
    page.m_bDividedBySections = true;
    return *last.getNextInList();
}

// `first` must begin the page's last set and have a column before it. It is itself removed below,
// so its bottom is read early. The columns above are found by their common top, and all get that
// bottom.
void removeColumnSet(const CFrame& first) {
    CPage& page = *first.m_pPage;
    CFrame& last = *first.getPrevInList();
    const int32_t top = last.m_rcFrame.top, bottom = first.m_rcFrame.bottom;
    for (CFrame* column = &last; column && column->m_rcFrame.top == top; column = column->getPrevInList())
        column->m_rcFrame.bottom = bottom;
    while (last.getNextInList()) page.m_pColumns->remove(*page.m_pColumns->getLast());

    std::vector<PageRow>& rows = page.m_Setup.rows;
    const int32_t height = rows.back().height;
    rows.pop_back();
    rows.back().height = WrapAdd(rows.back().height, height);
    page.m_Setup.renumberFlow();
    page.m_bDividedBySections = rows.size() > 1;
}

static std::array<CFrame*, 3> FramesOf(const CSectionBreak& section, FrameType type) {
    if (!section.furniture) return {};
    const SectionFurniture& furniture = *section.furniture;
    const HeaderFooterSet& set = type == FrameType::header ? furniture.headers : furniture.footers;
    return {set.normal.get(), set.first.get(), set.even.get()};
}

CFrame* findSectionFrame(const CFrame& headerOrFooter) {
    const CPage* page = headerOrFooter.m_pPage;
    const CSectionBreak* section = page ? page->m_Flow.section.get() : nullptr;
    if (!section) return nullptr;
    for (CFrame* model : FramesOf(*section, headerOrFooter.m_nType))
        if (model && model->getId() == headerOrFooter.m_nLinkId) return model;
    return nullptr;
}

// The frames of all sections that have one text with this one.
static std::vector<CFrame*> FindLinkedFrames(CWpDocument& document, CFrame& model) {
    std::vector<CFrame*> linked{&model};
    // In a section's frame, m_nLinkId stands for a shared text, and with 0 only the model itself
    // is returned. In a page's copy the same field holds the id of the model.
    for (const CLine* line = getFirstLine(document); line && model.m_nLinkId != 0;
         line = line->getNextLine()) {
        if (!line->m_pSection) continue;
        for (CFrame* frame : FramesOf(*line->m_pSection, model.m_nType))
            if (frame && frame->m_nLinkId == model.m_nLinkId && !std::ranges::count(linked, frame))
                linked.push_back(frame);
    }
    return linked;
}

// How far from their places in one header those of the same frames are in another, by their lasting ids: what
// a file centres, or puts at the right, is elsewhere on wider pages.
static std::map<int32_t, VxPoint> DistancesTo(const CWpDocument& document, const CFrame& other,
                                              const CFrame& one) {
    const std::vector<CFrame*> from = one.getHeldFrames(document), to = other.getHeldFrames(document);
    std::map<int32_t, VxPoint> distances;
    // Frames are paired by their order in the two headers; with unequal numbers the map stays
    // empty. An object at 4000 in one and 5500 in the other has a distance of 1500.
    for (size_t i = 0; from.size() == to.size() && i < from.size(); ++i) {
        VxPoint& distance = distances[from[i]->m_nOrderId] = {to[i]->m_nPosX, to[i]->m_nPosY};
        distance -= {from[i]->m_nPosX, from[i]->m_nPosY};
    }
    return distances;
}

// The place and width stay the model's.
static void TakeTextOf(CWpDocument& document, CFrame& model, const CFrame& edited) {
    std::unique_ptr<CFrame> text = copyFrame(document, edited, CopiedMarks::shared);
    for (const CFrame* held : edited.getHeldFrames(document)) {
        // The observer is asked with the id of the original. The copy is found by m_nOrderId,
        // which both share, and gets the angle set.
        const auto angle = document.observer().angleOfUprightBox(held->getId());
        const std::vector<CFrame*> copies = angle ? text->getHeldFrames(document) : std::vector<CFrame*>();
        const auto copy = std::ranges::find(copies, held->m_nOrderId, &CFrame::m_nOrderId);
        if (copy != copies.end()) (*copy)->setRotation(*angle);
    }
    moveFrameBy(document, nullptr, *text, 0, 0);
    removeAnchoredFrames(document, model);
    model.setLineList(text->takeLineList());
    model.m_nTextAnchor = edited.m_nTextAnchor;
    model.m_nTextDirection = edited.m_nTextDirection;
    model.m_bVerticalText = edited.m_bVerticalText;
}

std::vector<CPage*> shareHeaderFooter(CWpDocument& document, const CFrame& edited) {
    CFrame* const model = findSectionFrame(edited);
    if (!model) return {};
    const std::vector<CFrame*> linked = FindLinkedFrames(document, *model);
    // DistancesTo measures against the model, which must still have its old text while the other
    // frames are handled. An object that the user moved from 4000 to 4200 then lands at 5700 in a
    // header where it was at 5500.
    for (CFrame* frame : linked | std::views::reverse) {  // the edited one's own comes last
        const std::map<int32_t, VxPoint> distances = DistancesTo(document, *frame, *model);
        TakeTextOf(document, *frame, edited);
        for (CFrame* held : frame->getHeldFrames(document)) {
            const auto distance = distances.find(held->m_nOrderId);
            if (distance == distances.end()) continue;
            held->m_nPosX = WrapAdd(held->m_nPosX, distance->second.x);
            held->m_nPosY = WrapAdd(held->m_nPosY, distance->second.y);
        }
    }
    model->m_rcFrame = edited.m_rcFrame;

    const auto part = edited.m_nType == FrameType::header ? kHeaderPart : kFooterPart;
    std::vector<CPage*> changed;
    // Each page is matched with the frame of its own section, which may be another linked one with
    // its own width. The edited copy is skipped, as it already has the text.
    for (const auto& page : *edited.m_pPage->m_pOwnerList) {
        const CFrame* copy = GetPart(*page, part);
        CFrame* const own = copy && copy != &edited ? findSectionFrame(*copy) : nullptr;
        if (!own || !std::ranges::count(linked, own)) continue;
        TakeCopy(document, *page, part, *own);
        placeHeaderAndFooter(*page);
        changed.push_back(page.get());
    }
    return changed;
}

}  // namespace kx
