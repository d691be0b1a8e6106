#include "engine/sheet/edit/object_edits.h"

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

// Removes the object from its list, or puts it back: now, and at each undo and redo.
void Toggle(xlsShapeBase& object, std::unique_ptr<xlsShapeBase> outside, xlsSSUndoableEdit& edit) {
    xlsDrawingList& list = xlsDrawingList::of(object.sheet());
    auto held = std::make_shared<std::unique_ptr<xlsShapeBase>>(std::move(outside));
    const auto toggle = [&object, &list, index = list.indexOf(object), held] {
        if (!*held) {
            *held = list.remove(object);
            return;
        }
        list.insert(index, std::move(*held));
        object.sheet().window.selection().addShape(object);
    };
    const BoundsLifted lifted;
    edit.willChange(object.sheet(), toggle);
    toggle();
}

}  // namespace

xlsShapeBase* insertObject(std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit) {
    xlsShapeBase& inserted = *object;
    if (xlsDrawingList::of(inserted.sheet()).isFull()) return nullptr;
    Toggle(inserted, std::move(object), edit);
    return &inserted;
}

void removeObject(xlsShapeBase& object, xlsSSUndoableEdit& edit) { Toggle(object, nullptr, edit); }

void rememberCopy(xlsShapeBase& object, xlsSSUndoableEdit& edit) {
    edit.willChange(object.sheet(), [&object, other = ShapeProperties(object)]() mutable {
        std::swap<ShapeProperties>(object, other);
        object.sheet().window.selection().addShape(object);
    });
}

}  // namespace kx::sheet
