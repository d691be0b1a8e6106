/*
 * Moves drawing objects between a sheet's list and a shared holder, and records each move for
 * undo. Insertion, removal, replacement and putting back all go through one toggling function, in
 * which the holder alone tells the direction: empty means that the object is on its sheet. Changes
 * to an object's properties are undone by swapping with a copy instead.
 */
#include "engine/sheet/edit/object_edits.h"

#include <unordered_set>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

// Removes the object from its list, or puts it back: now, and at each undo and redo.
void Toggle(xlsShapeBase& object, const HeldObject& held, size_t index, ObjectRole role,
            xlsSSUndoableEdit& edit) {
    xlsDrawingList& list = xlsDrawingList::of(object.sheet());
    const auto toggle = [&object, &list, index, held, role] {
        // Each run does the opposite of the one before, so the same function serves the edit, its
        // undo and its redo.
        if (!*held) {
            *held = list.remove(object);
            return;
        }
        list.insert(index, std::move(*held));
        if (role == ObjectRole::selected) object.sheet().window.selection().addShape(object);
    };
    const BoundsLifted lifted;
    // The record gets its own copy of the function, but both share the holder and so agree on
    // where the object is.
    edit.willChange(object.sheet(), toggle);
    toggle();
}

size_t IndexOf(const xlsShapeBase& object) { return xlsDrawingList::of(object.sheet()).indexOf(object); }

}  // namespace

xlsShapeBase* insertObject(std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit, ObjectRole role) {
    xlsShapeBase& inserted = *object;
    // Checked before anything is recorded. The object is then destroyed with the argument.
    if (xlsDrawingList::of(inserted.sheet()).isFull()) return nullptr;
    const auto held = std::make_shared<std::unique_ptr<xlsShapeBase>>(std::move(object));
    Toggle(inserted, held, IndexOf(inserted), role, edit);
    return &inserted;
}

void replaceObject(xlsShapeBase& former, std::unique_ptr<xlsShapeBase> object, xlsSSUndoableEdit& edit) {
    // Must be read before the removal, after which the former object has no index. With the former
    // one at 1 of three, the new one is inserted at 1 again.
    const size_t index = IndexOf(former);
    removeObject(former, edit);
    xlsShapeBase& inserted = *object;
    const auto held = std::make_shared<std::unique_ptr<xlsShapeBase>>(std::move(object));
    Toggle(inserted, held, index, ObjectRole::selected, edit);
}

HeldObject removeObject(xlsShapeBase& object, xlsSSUndoableEdit& edit, ObjectRole role) {
    // The empty holder makes Toggle take the object out at once. The role matters only when undo
    // brings it back.
    auto held = std::make_shared<std::unique_ptr<xlsShapeBase>>();
    Toggle(object, held, IndexOf(object), role, edit);
    return held;
}

xlsShapeBase& putBackObject(const HeldObject& held, xlsSSUndoableEdit& edit) {
    // The holder must be full, as it is after removeObject. The address is that of the removed
    // object, so older pointers to it hold again.
    xlsShapeBase& object = **held;
    Toggle(object, held, IndexOf(object), ObjectRole::companion, edit);
    return object;
}

std::vector<xlsShapeBase*> ObjectsOn(const xlsSheet& sheet, const xlsCellRange& cells) {
    const bool isWholeSheet = cells.spansAllRows() && cells.spansAllColumns();
    const auto stays = [&](const xlsShapeBase& object) {
        return (object.anchor.placement == Placement::free && !isWholeSheet) ||
               !cells.containsRange(cornersOf(sheet, object.anchor));
    };
    // A first pass is needed because the member that keeps a group back may come after the others
    // in the list.
    std::unordered_set<int32_t> groupsThatStay;
    for (const auto& object : xlsDrawingList::objectsOf(sheet))
        if (object->groupId != 0 && stays(*object)) groupsThatStay.insert(object->groupId);
    std::vector<xlsShapeBase*> objects;
    for (const auto& object : xlsDrawingList::objectsOf(sheet))
        if (!stays(*object) && !groupsThatStay.contains(object->groupId)) objects.push_back(object.get());
    return objects;
}

void rememberCopy(xlsShapeBase& object, xlsSSUndoableEdit& edit) {
    // The copy is taken now and swapped in at each undo and redo, so it always has the other
    // state. Only the ShapeProperties part is exchanged.
    edit.willChange(object.sheet(), [&object, other = ShapeProperties(object)]() mutable {
        std::swap<ShapeProperties>(object, other);
        object.sheet().window.selection().addShape(object);
    });
}

}  // namespace kx::sheet
