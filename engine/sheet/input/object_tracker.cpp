// Drags that move the selected drawing objects, or change the size of one.
#include "engine/api/protocol/results.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/shape_image.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

// Values of secondaryKind in the selection report while a drag is under way.
constexpr int32_t kMoving = 1, kResizing = 2;
// The app's numbers of the handles, in the order of FrameHandle.
constexpr int32_t kHandleCodes[] = {6, 4, 7, 2, 3, 9, 5, 8};

// Gives the same area with positive sizes: x 100 and width -30 become x 70 and width 30.
SheetRect Upright(const SheetRect& frame) {
    return {std::min(frame.x, frame.right()), std::min(frame.y, frame.bottom()), std::abs(frame.width),
            std::abs(frame.height)};
}

// Where an object can be seen: beneath frozen cells only if it begins among them, and never beneath headings.
SheetRect areaOf(const xlsSheetLayout& layout, const xlsShapeBase& object) {
    // The first row or column of the object decides on each axis. The area begins one pixel after
    // the headings for a frozen start, and one pixel after the frozen cells otherwise; both ends
    // of the span are inclusive.
    const auto seen = [](const xlsScrollAxis& axis, int32_t first) {
        const bool isFrozen = first < axis.firstAfterFrozen();
        return PixelSpan{(isFrozen ? axis.headerEnd() : axis.contentStart()) + 1, axis.viewExtent - 1};
    };
    return layout.rectOf(seen(layout.rows, object.anchor.firstRow),
                         seen(layout.columns, object.anchor.firstCol));
}

// Moves all given objects, or resizes a single one by its handle. Until the release only the
// rectangles in m_dragged change, so a cancelled drag has no object to restore.
class xlsObjectTracker final : public MouseTrackerBase {
public:
    // The list of objects must not be empty, because report() and scrollAtEdge() read its first
    // entry.
    xlsObjectTracker(xlsFrame& frame, std::span<xlsShapeBase* const> objects,
                     std::optional<FrameHandle> handle)
        : m_frame(frame), m_handle(handle) {
        for (xlsShapeBase* object : objects) {
            const SheetRect box = frameInView(frame.view().getLayout(), *object);
            const VxPoint held = handle ? object->getHandlePoint(box, *handle) : VxPoint(box.x, box.y);
            m_dragged.push_back({*object, held, box, box});
        }
    }

    void onDrag(const PointerState& pointer) override {
        // Scrolling waits until the pointer has left the surroundings of the press, so that a drag
        // which starts close to an edge does not scroll at once.
        if (!IsNear(pointer.press, pointer.point, kEdgeReach)) scrollAtEdge(pointer.point);
        for (auto& [object, held, before, now] : m_dragged) {
            // The offset is added to the point held at the press, not to the last result, so steps
            // do not add up. With held.x at 100 and an offset of 15 the target is 115, even if the
            // sheet has scrolled meanwhile.
            const VxPoint to(held.x + pointer.offset().x, held.y + pointer.offset().y);
            // The box is read again on each move because scrolling shifts the place where the
            // object still is.
            now = before = frameInView(m_frame.view().getLayout(), object);
            if (m_handle)
                now = object.applyHandleDrag(before, *m_handle, to);
            else
                now.setPosition(to.x, to.y);
        }
    }
    void onRelease(const PointerState&) override {
        const xlsSheetLayout& layout = m_frame.view().getLayout();
        m_frame.change([&](xlsSSUndoableEdit& edit) {
            for (auto& [object, held, before, now] : m_dragged) {
                // An object that ends where it began gets no copy in the edit.
                if (now == before) continue;
                // The copy must be taken before the next line changes the object, or undo would
                // find the new frame in it.
                rememberCopy(object, edit);
                m_handle ? setFrameRect(layout, object, now) : moveFrameTo(layout, object, now);
            }
            return kDone;
        });
    }

    // Lets SheetPointer::release() cancel a very short drag and treat it as a tap, so a slightly
    // unsteady finger does not shift the object.
    bool yieldsToClick() const override { return true; }

    void paint(Painter& painter) const override {
        // Keeps the dragged images off the headings.
        const Painter::Clip clip(painter, m_frame.view().getLayout().cellArea().corners());
        if (clip.isEmpty()) return;
        for (const Dragged& each : m_dragged) {
            // A negative size means that a handle was pulled past the opposite side, and the image
            // has to be shown turned over.
            if (each.now.width >= 0 && each.now.height >= 0) {
                drawTranslucentImage(each.object, painter, each.now);
                continue;
            }
            xlsEditContext sameSheet(each.object.sheet(), each.object.sheet());
            // The turning is done on a clone, since the object itself must stay as it is until the
            // release. The clone lives for this one painting.
            const std::unique_ptr<xlsShapeBase> turned = each.object.clone(sameSheet);
            turnOver(*turned, each.now);
            drawTranslucentImage(*turned, painter, each.now);
        }
    }
    void report(SelectionReport& report) const override {
        // Only the first object is reported, even when several move together.
        const Dragged& first = m_dragged.front();
        if (first.now == first.before) return;
        report.secondaryKind = m_handle ? kResizing : kMoving;
        // The rectangle is made upright because a resized frame may have negative sizes here.
        report.secondaryRectangle = Upright(first.now).corners();
        report.position = {first.before.x, first.before.y};
        if (m_handle) report.dragHandle = kHandleCodes[static_cast<size_t>(*m_handle)];
    }

private:
    // Serves as the distance from the press before scrolling starts, as the margin at the far edge
    // and as the length of one scroll step.
    static constexpr int32_t kEdgeReach = 20;  // pixels

    struct Dragged {
        // A reference, so the object must outlive the drag.
        xlsShapeBase& object;
        VxPoint held;      // its handle or corner, at the press
        SheetRect before;  // where it still is
        SheetRect now;
    };

    // The sheet moves on beneath the finger, unless the object is frozen.
    void scrollAtEdge(VxPoint point) {
        const xlsSheetLayout& layout = m_frame.view().getLayout();
        const auto step = [](const xlsScrollAxis& axis, int32_t first, int32_t pixel) {
            if (first < axis.firstAfterFrozen()) return 0;
            // In a view of 500 pixels, a pointer at 480 or beyond scrolls by 20. Backwards it
            // scrolls only once the pointer reaches the last pixel before the scrolling cells, or
            // goes further.
            return pixel <= axis.contentStart()            ? -kEdgeReach
                   : pixel >= axis.viewExtent - kEdgeReach ? kEdgeReach
                                                           : 0;
        };
        // The first object decides for all of them whether an axis may scroll.
        const xlsClientAnchor& anchor = m_dragged.front().object.anchor;
        const int32_t down = step(layout.rows, anchor.firstRow, point.y);
        // On a right-to-left sheet the position is mirrored for the test and the step is then
        // negated. In a view 500 pixels wide, x 5 becomes 494, which gives a step of 20 and a
        // scroll of -20.
        const int32_t across = layout.isRightToLeft() ? -step(layout.columns, anchor.firstCol,
                                                              layout.options().size.x - 1 - point.x)
                                                      : step(layout.columns, anchor.firstCol, point.x);
        m_frame.view().scrollByPixels({across, down});
    }

    xlsFrame& m_frame;
    std::optional<FrameHandle> m_handle;
    std::vector<Dragged> m_dragged;
};

}  // namespace

// Tries the handles of the first selected object, then the bodies of all selected ones. Null lets
// onPointerDown() go on to the next hit test.
std::unique_ptr<MouseTrackerBase> hitObject(xlsFrame& frame, const PointerState& pointer) {
    const std::span<xlsShapeBase* const> selected = frame.selection().shapes();
    if (selected.empty() || frame.isAnySelectedSheetProtected()) return nullptr;
    const xlsSheetLayout& layout = frame.view().getLayout();
    const SheetRect box = frameInView(layout, *selected.front());
    // The handles of a small object must not cover its middle.
    const auto [shorter, longer] = std::minmax(box.width, box.height);
    // An object with two handles is a line, whose box may be almost flat, so its longer side tells
    // how far apart the handles are.
    const int32_t apart = selected.front()->handles().size() == 2 ? longer : shorter;
    const int32_t tolerance = FingerReach(xlsShapeBase::kHitTolerance);
    // A quarter of the distance leaves the middle free: 80 pixels give a reach of 20, before the
    // limits apply. The lower limit must not exceed the upper one, as std::clamp requires.
    const int32_t reach = std::clamp(apart / 4, tolerance, FingerReach(kHandleReach));
    if (const std::optional<FrameHandle> handle =
            selected.front()->hitTestHandles(box, pointer.press, reach)) {
        // A handle hidden beneath headings or frozen cells cannot be gripped. The tolerance still
        // admits one that lies just on the border of the area.
        SheetRect area = areaOf(layout, *selected.front());
        area.inflate(tolerance, tolerance);
        const VxPoint point = selected.front()->getHandlePoint(box, *handle);
        if (area.containsPoint(point.x, point.y))
            return std::make_unique<xlsObjectTracker>(frame, selected.first(1), handle);
    }
    // Pressing any one of the selected objects is enough to move the whole selection.
    const bool isHit = std::ranges::any_of(selected, [&](const xlsShapeBase* object) {
        return areaOf(layout, *object).containsPoint(pointer.press.x, pointer.press.y) &&
               object->hitTest(frameInView(layout, *object), pointer.press);
    });
    return isHit ? std::make_unique<xlsObjectTracker>(frame, selected, std::nullopt) : nullptr;
}

}  // namespace kx::sheet
