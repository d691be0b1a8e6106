/*
 * Lays out the current page as one column and keeps the reader's text in place when the layout
 * changes. ReflowCurrentPage sends the items in page order through a ReflowColumn, which stacks
 * them, shifts them together as an arrangement, or collects them for a paragraph group, as the
 * marker boxes between them tell it. The position m_y carries over from one way to the next. The
 * column's size, or the screen's if that is larger, becomes the page size, and the page stores the
 * zoom and screen size it was laid out for.
 */
#include "engine/viewer/reflow/reflow_page.h"

#include <algorithm>
#include <limits>

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/reflow/reflow_group.h"
#include "engine/viewer/reflow/reflow_text.h"
#include "engine/viewer/reflow/sheet_rows.h"
#include "engine/viewer/reflow/top_text.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Call add() in page order, then finish(), and only then size(): the items of an open paragraph
// group have no place until the group ends. The column holds a reference to the view and plain
// pointers to the items, so both must outlive it.
class ReflowColumn {
public:
    explicit ReflowColumn(const ReflowView& view) : m_view(view), m_y(view.margin) {}

    void add(MemoElement& item);
    // After the last item.
    void finish();
    PageSize size() const { return {m_width, m_y + m_view.margin}; }

private:
    enum class Mode {
        stacking,
        arranged,    // items keep their relative positions
        collecting,  // for a paragraph group
    };

    void addMarker(const MemoTypedBox& marker);
    void endArrangement();
    void endGroup();
    void stack(MemoElement& item);
    void stackPicture(MemoElement& item, bool fitsHeight);
    void arrange(MemoElement& item);

    // The exchange sets the overhang to zero, so a second call adds nothing. Pictures and
    // arrangements call this first, so that they start below the letters of the text above them.
    void leaveText() { MoveDown(m_y, std::exchange(m_overhang, 0)); }

    const ReflowView& m_view;
    int32_t m_y;
    int32_t m_overhang = 0;  // of the last text: its letters reach below their line
    int32_t m_width = 0;  // the width of the widest arrangement
    Mode m_mode = Mode::stacking;
    VxPoint m_shift;      // of an arrangement
    int32_t m_right = 0;  // the right edge of the arrangement so far
    std::vector<MemoElement*> m_group;
    std::optional<MemoParagraphFormat> m_groupFormat;
};

// The painted page cannot be laid out anew, so what is on it is shown by itself, or as a part of it. Shapes
// that keep their arrangement still show their text.
void ReflowColumn::add(MemoElement& item) {
    if (const auto* marker = item.as<MemoTypedBox>()) return addMarker(*marker);
    // In an arrangement a text keeps this flag, and arrange() reads it to move the character
    // rectangles too. Parts of the page lose it in every mode.
    if (m_mode != Mode::arranged || item.as<MemoPagePart>()) item.m_bIsOverlay = false;
    switch (m_mode) {
        case Mode::stacking:
            return stack(item);
        case Mode::arranged:
            return arrange(item);
        case Mode::collecting:
            m_group.push_back(&item);
    }
}

void ReflowColumn::addMarker(const MemoTypedBox& marker) {
    switch (marker.m_nType) {
        case MemoTypedBox::kGroupStart:
        case MemoTypedBox::kBlockStart:
            // The order matters: endGroup() places the waiting items and sets the overhang,
            // leaveText() adds that to m_y, and the shift is then taken from the final m_y.
            endGroup();
            leaveText();
            // The shift brings the marker's corner to the margin and to m_y. With a marker at
            // (1000, 3000), a margin of 60 and m_y at 500 it is (-940, -2500), so an item at
            // (1200, 3100) goes to (260, 600).
            m_shift = {m_view.margin - LimitedRect(marker).x, m_y - LimitedRect(marker).y};
            m_right = m_view.margin;
            m_mode = Mode::arranged;
            break;
        case MemoTypedBox::kGroupEnd:
        case MemoTypedBox::kBlockEnd:
            endArrangement();
            break;
        case MemoTypedBox::kParagraphStart:
            // Inside an arrangement a paragraph marker is ignored, because the items there must
            // keep their relative positions. The matching end marker then does nothing either,
            // since endGroup() checks the mode.
            if (m_mode == Mode::stacking) {
                m_groupFormat = marker.m_Format;
                m_mode = Mode::collecting;
            }
            break;
        case MemoTypedBox::kParagraphEnd:
            endGroup();
            break;
        default:
            break;
    }
}

// Lines are a third higher than their font, and stand on their lower edge.
int32_t OverhangOf(const MemoElement& item) {
    // A quarter of the line height is the third that was added to the font size: a font of 240 has
    // lines of 320, and 320 / 4 gives 80.
    const auto* block = item.as<MemoTextBlock>();
    return block && !block->m_ReflowLines.empty() ? block->m_ReflowLines.back().height / 4 : 0;
}

void ReflowColumn::endArrangement() {
    // End markers and finish() may come when no arrangement is open; the width and mode then stay
    // as they are.
    if (m_mode != Mode::arranged) return;
    m_width = std::max(m_width, m_right + 2 * m_view.margin);
    m_mode = Mode::stacking;
}

void ReflowColumn::endGroup() {
    if (m_mode != Mode::collecting) return;
    ReflowParagraphGroup(m_view, m_group, m_groupFormat, m_y);
    // An empty group leaves the overhang of the text before it in force.
    if (!m_group.empty()) m_overhang = OverhangOf(*m_group.back());
    m_group.clear();
    m_mode = Mode::stacking;
}

void ReflowColumn::finish() {
    // At most one of these two does anything, as the column is in one mode at a time. Without them
    // a page that lacks an end marker would lose the width of its arrangement, or leave the
    // collected items unplaced.
    endArrangement();
    endGroup();
}

void ReflowColumn::stackPicture(MemoElement& item, bool fitsHeight) {
    leaveText();
    FittedSize size{LimitedRect(item).width, LimitedRect(item).height};
    // The width is limited first and the height then works on the reduced size. A picture of 4000
    // by 3000 in a view of 2000 by 1000 becomes 2000 by 1500, then 1333 by 1000.
    size.limitWidth(m_view.width);
    if (fitsHeight) size.limitHeight(m_view.height);
    item.setOverrideRect({m_view.margin, m_y, size.width, size.height});
    MoveDown(m_y, size.height);
}

void ReflowColumn::stack(MemoElement& item) {
    if (auto* block = item.as<MemoTextBlock>()) {
        ReflowTextBlock(m_view, *block, m_y);
        // The old overhang is replaced, not added to m_y, so text that follows text gets no extra
        // gap.
        m_overhang = OverhangOf(*block);
    } else if (const auto* picture = item.as<MemoPicture>()) {
        // An item with a negative picture number gets no place and takes no room in the column.
        if (picture->m_nPicture >= 0) stackPicture(item, true);
    } else if (item.as<MemoPagePart>()) {
        stackPicture(item, true);
    } else if (const auto* shape = item.as<MemoShape>()) {
        if (shape->m_nShapeType == MemoShape::kPictureFrame)
            stackPicture(item, false);
        else
            item.setOverrideRect({});  // not shown: it would cover the text
    } else if (item.as<MemoStyledBox>()) {
        item.setOverrideRect({});
    } else if (item.as<MemoLabel>()) {
        // A label gets the current position with no size, and m_y stays, so what follows starts at
        // the same height.
        item.setOverrideRect({m_view.margin, m_y, 0, 0});
    }
}

// Text that is only marked has no other place than its characters.
void MoveCharacters(MemoTextBlock& block, VxPoint by) {
    for (MemoParagraph& text : block.m_Paragraphs) {
        text.m_Bounds.offset(by.x, by.y);
        for (VxRect& place : text.m_CharRects) place.offset(by.x, by.y);
    }
}

void ReflowColumn::arrange(MemoElement& item) {
    // A label is not shifted with the others but put at the column's current position.
    if (item.as<MemoLabel>()) return stack(item);
    const auto* picture = item.as<MemoPicture>();
    const auto* box = item.as<MemoStyledBox>();
    auto* block = item.as<MemoTextBlock>();
    if (!(picture && picture->m_nPicture >= 0) && !box && !block && !item.as<MemoShape>() &&
        !item.as<MemoPagePart>())
        return;

    // The shift is applied to the original rectangle, not to the override, so laying out the page
    // again does not add up shifts.
    MemoRect place = LimitedRect(item);
    place.x += m_shift.x;
    place.y += m_shift.y;
    VxPoint end(place.x + place.width, place.y + place.height);
    // A line box holds its end point in width and height instead of a size. Both therefore need
    // the shift, and they are the end as they stand.
    if (box && box->m_nShape == MemoStyledBox::kLine) {
        place.width += m_shift.x;
        place.height += m_shift.y;
        end = {place.width, place.height};
    }
    // The characters move by the distance from the block's present place, which must be read
    // before setOverrideRect() changes it. If the block is already at its new place, the distance
    // is zero and they stay.
    if (block && block->m_bIsOverlay)
        MoveCharacters(*block, {place.x - item.getX(true), place.y - item.getY(true)});
    item.setOverrideRect(place);
    if (block && !block->m_Paragraphs.empty()) {
        const auto lastLength = static_cast<int32_t>(block->m_Paragraphs.back().m_Text.size());
        // The whole block counts as one reflow line that ends behind its last character, so code
        // that walks the reflow lines also finds this text.
        block->m_ReflowLines = {
            {place.x, end.x, place.height, static_cast<int32_t>(block->m_Paragraphs.size()), lastLength}};
    }
    m_right = std::max(m_right, end.x);
    // m_y follows the lowest edge so far. If it is 500 and items end at 900 and then 700, it goes
    // to 900 and stays there.
    MoveDown(m_y, std::max(0, end.y - m_y));
}

// Shapes that are not moved, and those of books, which are not shown.
bool IsLeftOut(MemoElement& item) {
    // This is more than a test: a book's shape gets an empty rectangle here, because the column
    // never sees the items that are left out.
    const auto* shape = item.as<MemoShape>();
    if (!shape) return false;
    if (shape->m_nShapeType == MemoShape::kTextBox || shape->m_nShapeType == MemoShape::kBackground)
        return true;
    if (GetFileFormat() != FileFormat::epub) return false;
    item.setOverrideRect({});
    return true;
}

// Updates the page size in the continuous view.
void ReportLayout(EngineContext& context) {
    if (!context.isContinuous()) return;
    // Rounds an odd size up: 801 becomes 802, and 800 stays.
    auto even = [](int32_t pixels) { return pixels + pixels % 2; };
    context.layout->resizeEntryHeight(
        context.currentPage,
        {even(TwipsToPixels(context.page->m_Header.m_nExtentX, context.dpi, context.zoom)),
         even(TwipsToPixels(context.page->m_Header.m_nExtentY, context.dpi, context.zoom))});
}

}  // namespace

void ReflowCurrentPage(EngineContext& context) {
    if (!context.page || !context.document) return;
    // The zoom must be raised before the ReflowView is made, since all lengths of the view are
    // computed from it.
    context.zoom = std::max(context.zoom, Globals().zoomRange.minimum);
    MemoPage& page = *context.page;
    // The rebuild replaces the table by lines of text, so it is done once for a page that has been
    // read; later layouts use the items it left.
    if (GetDocumentType() == DocumentType::xls && !page.m_bReflowRebuilt)
        RebuildSheetPageItems(page, !context.hasFlag(PageView::kTextFit));

    const ReflowView view(context);
    ReflowColumn column(view);
    for (size_t i = 0; i < page.m_Items.size(); ++i) {
        MemoElement& item = page.getItem(i);
        if (!IsLeftOut(item)) column.add(item);
    }
    // This must come before size() is read, because it can still move m_y and widen the column.
    column.finish();

    page.m_Header.m_nExtentX = std::max(column.size().width, view.screenWidth);
    page.m_Header.m_nExtentY = std::max(column.size().height, view.screenHeight);
    page.m_bReflowLaidOut = true;
    page.m_nReflowZoom = context.zoom;
    page.m_nReflowScreenW = GetScreenWidthForAngle(context.rotation);
    page.m_nReflowScreenH = GetScreenHeightForAngle(context.rotation);
    ReportLayout(context);
}

// Scrolls this text of the current page to the top of the screen.
static void ShowAtTop(EngineContext& context, const MemoPlace& text) {
    const std::optional<int32_t> height = TopOfText(*context.page, text);
    if (!height) return;
    const int32_t pixels = TwipsToPixels(*height, context.dpi, context.zoom);
    if (context.isContinuous()) {
        // With the page's top at -300 and the text 500 pixels down the page, the text is 200 below
        // the top of the screen, so the view should move by 200. The result is given to refresh()
        // relative to the page's corner: 200 + 300 = 500, or less if the movement was clamped.
        const VxRect shown = context.layout->findLayoutPageRect(context.currentPage);
        const VxPoint way = context.layout->clampScrollDelta({0, shown.top + pixels});
        context.layout->refresh(VxPoint(way.x - shown.left, way.y - shown.top));
    } else {
        // The layout may have changed the extent of the page, so its size in pixels is updated
        // before the scroll position is set.
        UpdateCurrentPageSize(context);
        context.scroll.y = pixels;
        ScrollView(context, 0, 0);
    }
}

void ReflowShownPage(EngineContext& context) {
    if (!context.page) return;
    // The height and the text must be found before the layout, which changes the page's extent and
    // lines. At the very top of the page the place stays empty, and ShowAtTop() then leaves the
    // scroll position alone.
    const int32_t above = HeightAboveScreen(context);
    const MemoPlace top = above > 0 ? FindTopText(*context.page, above) : MemoPlace();
    ReflowCurrentPage(context);
    ShowAtTop(context, top);
}

void NoteTopLine(EngineContext& context) {
    context.topLine = {};
    // A rebuilt sheet has other items than the page in its file, so a place noted by item number
    // would not fit the page once it is read again.
    if (!WasReflowed(context) || context.page->m_bReflowRebuilt) return;
    context.topLine = FindTopLine(*context.page, HeightAboveScreen(context));
    // At the end of the page lines stay below that could not come to the top.
    constexpr int32_t kEnd = std::numeric_limits<int32_t>::max();
    // The end is set to an item number beyond any real one, so the stretch runs from the top line
    // past the last item.
    if (!(GetViewScrollBits(context) & kCanScrollDown)) context.topLine.end = {kEnd};
}

void ShowNotedLine(EngineContext& context) {
    // The note is taken out even if nothing is shown below, so it serves for one call and cannot
    // move a later page.
    const MemoStretch line = std::exchange(context.topLine, {});
    if (!line.first || !context.page || WasReflowed(context)) return;
    // The reader may not have moved since the view was changed.
    const MemoPlace top = FindTopText(*context.page, HeightAboveScreen(context));
    // A reflow line may begin in the middle of a line of the original page. If the text now at the
    // top lies within the noted stretch, scrolling would only make the page jump.
    if (!line.contains(top)) ShowAtTop(context, line.first);
}

bool WasReflowed(const PageView& view) { return view.page && view.page->m_bReflowLaidOut; }

bool IsReflowCurrent(const PageView& view) {
    if (!WasReflowed(view)) return false;
    const MemoPage& page = *view.page;
    // The stored zoom is the one after ReflowCurrentPage raised it, which it also wrote to the
    // context, so a raised zoom still compares equal.
    return page.m_nReflowZoom == view.zoom &&
           page.m_nReflowScreenW == GetScreenWidthForAngle(view.rotation) &&
           page.m_nReflowScreenH == GetScreenHeightForAngle(view.rotation);
}

}  // namespace kx
