// Drags that move the selected drawing objects, or change the size of one.
#include "engine/api/protocol/results.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/shape_image.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

namespace {

constexpr int32_t kMoving = 1, kResizing = 2;
// The app's numbers of the handles, in the order of FrameHandle.
constexpr int32_t kHandleCodes[] = {6, 4, 7, 2, 3, 9, 5, 8};

SheetRect Upright(const SheetRect& frame) {
    return {std::min(frame.x, frame.right()), std::min(frame.y, frame.bottom()), std::abs(frame.width),
            std::abs(frame.height)};
}

class xlsObjectTracker final : public MouseTrackerBase {
public:
    xlsObjectTracker(xlsFrame& frame, std::span<xlsShapeBase* const> objects,
                     std::optional<FrameHandle> handle)
        : m_frame(frame), m_handle(handle) {
        for (xlsShapeBase* object : objects) {
            const SheetRect box = frameInView(frame.view().getLayout(), *object);
            m_dragged.push_back({*object, box, box});
        }
    }

    void onDrag(const PointerState& pointer) override {
        const VxPoint offset = pointer.offset();
        for (auto& [object, before, now] : m_dragged) {
            now = before;
            if (!m_handle) {
                now.offset(offset.x, offset.y);
                continue;
            }
            const VxPoint held = object.getHandlePoint(before, *m_handle);
            now = object.applyHandleDrag(before, *m_handle, {held.x + offset.x, held.y + offset.y});
        }
    }
    void onRelease(const PointerState&) override {
        m_frame.change([&](xlsSSUndoableEdit& edit) {
            for (auto& [object, before, now] : m_dragged) {
                if (now == before) continue;
                rememberCopy(object, edit);
                setFrameRect(m_frame.view().getLayout(), object, now);
            }
            return kDone;
        });
    }

    bool yieldsToClick() const override { return true; }

    void paint(Painter& painter) const override {
        const Painter::Clip clip(painter, m_frame.view().getLayout().cellArea().corners());
        if (clip.isEmpty()) return;
        for (const Dragged& each : m_dragged) drawTranslucentImage(each.object, painter, each.now);
    }
    void report(SelectionReport& report) const override {
        report.secondaryKind = m_handle ? kResizing : kMoving;
        report.secondaryRectangle = Upright(m_dragged.front().now).corners();
        if (m_handle) report.dragHandle = kHandleCodes[static_cast<size_t>(*m_handle)];
    }

private:
    struct Dragged {
        xlsShapeBase& object;
        SheetRect before;
        SheetRect now;
    };

    xlsFrame& m_frame;
    std::optional<FrameHandle> m_handle;
    std::vector<Dragged> m_dragged;
};

}  // namespace

std::unique_ptr<MouseTrackerBase> hitObject(xlsFrame& frame, const PointerState& pointer) {
    const std::span<xlsShapeBase* const> selected = frame.selection().shapes();
    if (selected.empty() || frame.isAnySelectedSheetProtected()) return nullptr;
    const SheetLayout& layout = frame.view().getLayout();
    const SheetRect box = frameInView(layout, *selected.front());
    // The handles of a small object leave its middle free.
    const auto [shorter, longer] = std::minmax(box.width, box.height);
    const int32_t apart = selected.front()->handles().size() == 2 ? longer : shorter;
    const int32_t reach = std::clamp(apart / 4, xlsShapeBase::kHitTolerance, kHandleReach);
    if (const std::optional<FrameHandle> handle = selected.front()->hitTestHandles(box, pointer.press, reach))
        return std::make_unique<xlsObjectTracker>(frame, selected.first(1), handle);
    const bool isHit = std::ranges::any_of(selected, [&](const xlsShapeBase* object) {
        return object->hitTest(frameInView(layout, *object), pointer.press);
    });
    return isHit ? std::make_unique<xlsObjectTracker>(frame, selected, std::nullopt) : nullptr;
}

}  // namespace kx::sheet
