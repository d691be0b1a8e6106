/*
 * Keeps the objects of a sheet in drawing order, with a set of their ids beside them. New objects
 * go through insert and leave through remove, which keep list and set in step. The list is
 * registered with the formula engine, which calls adjustReferences when cells move.
 */
#include "engine/sheet/shapes/drawing_list.h"

#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

// The engine is shared, so it still exists when the destructor signs the list off.
xlsDrawingList::xlsDrawingList(xlsSheet& owner)
    : m_owner(owner), m_engine(owner.workbook().shareFormulaEngine()) {
    m_engine->addHolder(*this);
}

xlsDrawingList::~xlsDrawingList() { m_engine->removeHolder(*this); }

xlsDrawingList& xlsDrawingList::of(xlsSheet& sheet) {
    if (!sheet.drawings) sheet.drawings = std::make_unique<xlsDrawingList>(sheet);
    return static_cast<xlsDrawingList&>(*sheet.drawings);
}

xlsDrawingList::Objects xlsDrawingList::objectsOf(const xlsSheet& sheet) {
    return sheet.drawings ? static_cast<const xlsDrawingList&>(*sheet.drawings).objects() : Objects();
}

xlsShapeBase* xlsDrawingList::findById(int32_t objectId) const {
    const auto found = std::ranges::find(m_objects, objectId, &xlsShapeBase::objectId);
    return found == m_objects.end() ? nullptr : found->get();
}

size_t xlsDrawingList::indexOf(const xlsShapeBase& object) const {
    return std::ranges::find(m_objects, &object, &std::unique_ptr<xlsShapeBase>::get) - m_objects.begin();
}

// Ids run from 1 to kMaxObjects and then start again: 65535 % 65535 + 1 is 1. The loop ends only
// if an id is free, which insert ensures by refusing objects when the list is full.
int32_t xlsDrawingList::nextFreeId() {
    while (m_ids.contains(m_nextId)) m_nextId = m_nextId % kMaxObjects + 1;
    return m_nextId;
}

xlsShapeBase* xlsDrawingList::append(std::unique_ptr<xlsShapeBase> object) {
    return insert(m_objects.size(), std::move(object));
}

xlsShapeBase* xlsDrawingList::insert(size_t index, std::unique_ptr<xlsShapeBase> object) {
    if (isFull()) return nullptr;
    // The reference stays valid when the pointer is moved below, since the object itself does not
    // move.
    int32_t& id = object->objectId;
    if (id < 1 || id > kMaxObjects || m_ids.contains(id)) id = nextFreeId();
    m_ids.insert(id);
    return m_objects.insert(m_objects.begin() + std::min(index, m_objects.size()), std::move(object))->get();
}

// The selection drops the object while it still exists. Its id is then free for another object.
std::unique_ptr<xlsShapeBase> xlsDrawingList::remove(const xlsShapeBase& object) {
    const auto place = m_objects.begin() + indexOf(object);
    if (place == m_objects.end()) return nullptr;
    m_owner.window.selection().removeShape(object);
    std::unique_ptr<xlsShapeBase> removed = std::move(*place);
    m_objects.erase(place);
    m_ids.erase(removed->objectId);
    return removed;
}

std::unique_ptr<SheetDrawings> xlsDrawingList::cloneFor(xlsSheet& target, xlsEditContext& context) const {
    auto list = std::make_unique<xlsDrawingList>(target);
    for (const auto& object : m_objects) list->append(object->clone(context));
    // The copy goes on numbering where this list stands.
    list->m_nextId = m_nextId;
    return list;
}

void xlsDrawingList::setFollowing(bool on) {
    // Removed first in either case, so that switching on twice does not register the list twice.
    m_engine->removeHolder(*this);
    if (on) m_engine->addHolder(*this);
}

void xlsDrawingList::valuesChanged() {
    for (const auto& object : m_objects) object->valuesChanged();
}

// Selected objects are stored only in the selection, so those of a copied sheet are not selected.
std::vector<xlsShapeBase*> xlsDrawingList::selectedObjects() const {
    std::vector<xlsShapeBase*> selected;
    for (const auto& object : m_objects) {
        if (m_owner.window.selection().containsShape(*object)) selected.push_back(object.get());
    }
    return selected;
}

void xlsDrawingList::adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) {
    // Cells that are cut and pasted take a group along only as a whole.
    std::unordered_set<int32_t> groupsLeft;
    // A whole pass comes before any anchor changes, because one member that stays holds back its
    // group, including members earlier in the list. Id 0 means no group and is ignored below.
    for (const auto& object : m_objects) {
        if (change.isMove() && followCells(m_owner, object->anchor, change) == object->anchor)
            groupsLeft.insert(object->groupId);
    }
    for (const auto& object : m_objects) {
        const bool stays = object->groupId != 0 && groupsLeft.contains(object->groupId);
        const ShapeAnchor moved = stays ? object->anchor : followCells(m_owner, object->anchor, change);
        // The recorder is told before the anchor is overwritten, so it can still see the old one.
        if (moved != object->anchor && recorder) recorder->shapeWillMove(*object);
        object->anchor = moved;
        object->adjustReferences(change, recorder);
    }
}

}  // namespace kx::sheet
