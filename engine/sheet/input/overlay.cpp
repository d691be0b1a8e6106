/*
 * Draws the frames of the entry, the held selection, the selected objects and a running drag onto
 * the bitmap, and separately gathers positions and sizes for the app. Both halves read the same
 * layout, selection and tracker, so what is drawn matches what is reported. They also share
 * frame.editWasPainted: painting records whether an entry was open, and the next report compares
 * this with the current state to tell that the entry has closed. A report is built in steps, first
 * the cells or the object, then the tracker's additions, and last the flags of the entry.
 */
#include "engine/sheet/input/overlay.h"

#include "engine/api/state/globals.h"
#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/paint/raster_painter.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/shape_placement.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

// ---- Painting

constexpr ColorValue kEditedColor = ExplicitColor(0xFF9000);
constexpr ColorValue kHeldColor = ExplicitColor(0x0E4889);
constexpr uint32_t kRangeColors[] = {0x0000FF, 0x008000, 0x9900CC, 0x800000, 0x00CD33, 0xFF6600, 0xCC0099};
constexpr uint8_t kRangeHandleOpacity = 60;

// Thinner than the frame of the selection, which is used for the range being dragged.
void PaintReferenceFrame(Painter& painter, const xlsSheetLayout& layout, const xlsCellRange& cells,
                         ColorValue color) {
    constexpr int32_t kWidth = 2;
    // With frozen cells a range may reach into several panes. Each draws its own part, cut off at
    // the area of the pane.
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        if (!cells.intersects(pane.range())) continue;
        const auto [left, top, right, bottom] = layout.cellRect(pane, cells).corners();
        // All four strips lie inside the range, so the frame does not cover neighbouring cells.
        const VxRect sides[] = {{left, top, right, top + kWidth},
                                {left, bottom - kWidth, right, bottom},
                                {left, top, left + kWidth, bottom},
                                {right - kWidth, top, right, bottom}};
        painter.fillListOverlaps(sides, pane.area, color);
    }
}

// May be called only while an entry is open, because the edit state is dereferenced without a
// test.
void PaintEntry(Painter& painter, const xlsSheetLayout& layout, const xlsSheetController& controller) {
    const xlsCellEditState& edit = *controller.editState();
    // The view may show another sheet than the one being edited, where neither the cell nor its
    // ranges are to be framed.
    if (&edit.sheet != &layout.sheet()) return;
    for (size_t index = 0; const ParsedFormula::Span& reference : controller.formulaRanges()) {
        // The colours repeat after the seventh reference: the ninth has index 8 and takes colour
        // 1. They follow the order of the references, so a range that is listed twice is framed in
        // two colours.
        const ColorValue color = ExplicitColor(kRangeColors[index++ % std::size(kRangeColors)]);
        PaintReferenceFrame(painter, layout, reference.range, color);
        // hitRangeHandle() makes the same test, so a handle is painted only where it can be
        // gripped.
        if (!isEndVisible(layout, reference.range)) continue;
        const VxRect handle = handleRect(layout.cellRect(reference.range)).corners();
        painter.fillListOverlaps({&handle, 1}, layout.cellArea(), color, kRangeHandleOpacity);
    }
    // Drawn last, so that it stays visible where frames of references touch it. A merged cell is
    // framed as a whole block.
    paintRangeFrame(painter, layout, edit.sheet.merged.enclose(xlsCellRange(edit.cell)), kEditedColor);
}

void PaintObjectFrame(Painter& painter, const xlsSheetLayout& layout, const xlsShapeBase& object) {
    // The object has its own box in each pane, since frozen and scrolled cells are displaced
    // differently.
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        const SheetRect box = swapIfQuarterTurn(frameInPane(layout, pane, object), object.rotation);
        painter.fillListOverlaps(frameAround(box), pane.area, kSelectionFrameColor);
    }
}

// ---- The report

enum Kind : int32_t {
    kCells = 1,
    kPicture = 5,
    kShape = 6,
    kChart = 8,
    kLine = 9,
    kWholeRows = 11,
    kWholeColumns = 12,
    // This value and the next are flags, added by OR to one of the kinds above. Cells during an
    // entry that points give 0x100001.
    kEntryHasClosed = 0x10000,
    kEntryPoints = 0x100000,
};
enum Handle : int32_t { kHeading = 1, kHeld = 4, kCorner = 5, kFill = 6, kHeadingWithHidden = 7 };

// The rectangle stays in pixels of the view, while width and height become lengths on the sheet by
// taking out resolution and zoom. Unmagnified, 96 pixels at 96 dpi are 1440 twips, about 25 mm.
void ReportBox(SelectionReport& report, const xlsSheetLayout& layout, const SheetRect& box) {
    const auto millimetres = [&](int32_t pixels) {
        return TwipsToMillimetres(PixelsToTwips(pixels, layout.options().dpi, layout.options().zoom));
    };
    report.rectangle = box.corners();
    report.width = millimetres(box.width);
    report.height = millimetres(box.height);
}

void ReportCells(SelectionReport& report, const xlsSheetLayout& layout, const xlsFrame& frame) {
    const xlsSheet& sheet = layout.sheet();
    const xlsCellRange range = frame.selection().activeRange();
    const bool isRows = range.spansAllColumns(), isColumns = range.spansAllRows();
    const xlsCellRange shown = shownRangeOf(sheet, range);
    // Without a visible part, or with the whole sheet selected, the report keeps its default kind,
    // which xlsLineResizeTracker::report() recognises as 0.
    if ((isRows && isColumns) || !isRangeVisible(layout, shown)) return;
    report.kind = isRows ? kWholeRows : isColumns ? kWholeColumns : kCells;
    ReportBox(report, layout, layout.cellRect(shown));

    const std::optional<VxPoint> handle = getSelectionHandle(layout);
    // Whole rows or columns need permission to be resized. Cells need a single range, and during
    // an entry a handle is offered only in point mode.
    const bool canDrag = report.kind != kCells
                             ? canResizeLines(frame)
                             : frame.selection().ranges().size() == 1 &&
                                   (!frame.controller.isEditing() || frame.controller.isPointMode());
    if (!handle || !canDrag) return;
    // Has a meaning only for headings; for plain cells the result is not used.
    const bool hasHidden = isRows ? sheet.rowRuns.hasHidden(range.firstRow, range.lastRow)
                                  : sheet.colRuns.hasHidden(range.firstCol, range.lastCol);
    // The same handle fills or does the work of a held selection, depending on the long press
    // before it.
    const Handle ofCells = frame.pointer.getHoldFlag() ? kHeld : kFill;
    const Handle kind = report.kind == kCells ? ofCells : hasHidden ? kHeadingWithHidden : kHeading;
    report.handles[report.handleCount++] = {handle->x, handle->y, kind};
}

void ReportObject(SelectionReport& report, const xlsSheetLayout& layout, const xlsShapeBase& object) {
    const SheetRect box = frameInView(layout, object);
    const std::span<const FrameHandle> handles = object.handles();
    // Two handles mark a line; it has end points instead of a frame.
    const bool isLine = handles.size() == 2;
    ReportBox(report, layout, box);
    report.kind = object.kind == kPictureShape ? kPicture
                  : object.kind == kChartShape ? kChart
                  : isLine                     ? kLine
                                               : kShape;
    report.objectMode = report.canResize = true;
    report.objectId = object.objectId;
    // The end points reported below already show the direction of a line.
    report.rotation = isLine ? 0 : object.rotation;
    if (!isLine) return;
    const VxPoint start = object.getHandlePoint(box, handles[0]),
                  end = object.getHandlePoint(box, handles[1]);
    // Replaces the box by start and end, which need not be ordered: a line from (90, 10) to (20,
    // 60) gives left 90 and right 20. Width and height remain those of the box.
    report.rectangle = {start.x, start.y, end.x, end.y};
}

SelectionReport ReportSelection(const xlsSheetLayout& layout, const xlsFrame& frame) {
    SelectionReport report;
    const SheetRect area = layout.cellArea();
    report.visibleArea = area.corners();
    if (frame.selection().shapes().empty())
        ReportCells(report, layout, frame);
    else
        ReportObject(report, layout, *frame.selection().shapes().front());
    // Must follow the reports above, because trackers read the kind and copy the rectangle found
    // there.
    if (const MouseTrackerBase* tracker = frame.pointer.tracker()) tracker->report(report);
    report.handles[report.handleCount++] = {area.x, area.y, kCorner};

    const xlsCellEditState* edit = frame.controller.editState();
    // The flags come after the tracker's part, which tests for a kind of 0 and would be misled by
    // them.
    if (edit && edit->pointed) report.kind |= kEntryPoints;
    // Stays set in further reports until paintOverlays() has run without an entry.
    if (!edit && frame.editWasPainted) report.kind |= kEntryHasClosed;
    return report;
}

// The items of a menu are filled when it is opened.
void PlaceFilterMenus(VxFilterMenus& menus, const xlsSheetLayout& layout) {
    const xlsCellRange header = filterHeaderOf(layout.sheet());
    const int32_t count = header.isInvalid() ? 0 : header.getColCount();
    // When the filter has lost columns all menus are dropped, so none remains for a column outside
    // it.
    if (menus.getCount() > count) menus.clear();
    for (int32_t menu = 0; menu < count; ++menu) {
        const xlsCellRange cell(header.firstRow, header.firstCol + menu);
        // A heading cell that is scrolled out of view gets the default rectangle, so an old
        // position does not linger.
        menus[menu].cell =
            isRangeVisible(layout, cell) ? layout.cellRect(cell).corners() : VxFilterMenu().cell;
    }
}

}  // namespace

void paintOverlays(xlsFrame& frame, EngineBitmap& bitmap) {
    // Recorded before the bitmap is attached, and read by ReportSelection() afterwards.
    frame.editWasPainted = frame.controller.isEditing();
    RasterPainter canvas;
    if (!canvas.attachBitmap(&bitmap)) return;
    const xlsSheetLayout& layout = frame.view().getLayout();
    Painter painter(canvas, frame.getWorkbook(), layout.options().dpi, layout.options().zoom);
    const xlsSelection& selection = frame.selection();

    if (frame.controller.isEditing()) PaintEntry(painter, layout, frame.controller);
    // The held frame is for a single range of cells; with several ranges or a selected object
    // there is none.
    if (frame.pointer.getHoldFlag() && selection.shapes().empty() && selection.ranges().size() == 1)
        paintRangeFrame(painter, layout, shownRangeOf(frame.getActiveSheet(), selection.activeRange()),
                        kHeldColor);
    for (const xlsShapeBase* object : selection.shapes()) PaintObjectFrame(painter, layout, *object);
    // Painted last, so the feedback of a drag lies above all frames.
    if (const MouseTrackerBase* tracker = frame.pointer.tracker()) tracker->paint(painter);
}

void publishOverlay(xlsFrame& frame) {
    frame.controller.syncEditor();
    frame.nameBox.update(frame);

    const xlsSheetLayout& layout = frame.view().getLayout();
    PendingNotifications& pending = Globals().notifications;
    pending.selection = ReportSelection(layout, frame);
    PlaceFilterMenus(frame.filterMenus, layout);
    // Only a pointer is queued, unlike the selection and the ranges, so the frame must still exist
    // when the app fetches the data.
    pending.filterMenus = &frame.filterMenus;
    // The list is rebuilt on each call; otherwise boxes from an earlier view would be sent along.
    pending.formulaRanges.clear();
    for (const ParsedFormula::Span& reference : frame.controller.formulaRanges()) {
        const SheetRect box = layout.cellRect(reference.range);
        pending.formulaRanges.push_back({box.corners(), handleRect(box).corners()});
    }
}

}  // namespace kx::sheet
