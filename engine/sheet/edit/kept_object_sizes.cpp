/*
 * Measures drawing objects before rows or columns change size, and afterwards rewrites those
 * anchors that would now give another box. The constructor gathers one place for each object or
 * group with its boxes, and restore compares these with what the anchors yield on the changed
 * sheet. Places hold plain pointers into the sheet's drawing list, so the objects must live until
 * restore is done.
 */
#include "engine/sheet/edit/kept_object_sizes.h"

#include <map>

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

KeptObjectSizes::KeptObjectSizes(xlsSheet& sheet) : m_sheet(sheet) {
    std::map<int32_t, size_t> groups;
    for (const auto& object : xlsDrawingList::objectsOf(sheet)) {
        // An ungrouped object that sizes with its cells needs no help. Group members are taken in
        // whatever their placement, since boundsToKeep treats the group as one.
        if (object->groupId == 0 && object->anchor.placement == Placement::moveAndSize) continue;
        size_t place = m_places.size();
        // The first member of a group claims the next free index, later ones find it again: group
        // ids 5, 0, 5 go to places 0, 1, 0.
        if (object->groupId != 0) place = groups.try_emplace(object->groupId, place).first->second;
        if (place == m_places.size()) m_places.emplace_back();
        m_places[place].objects.push_back(object.get());
        m_places[place].boxes.push_back(anchorToTwips(sheet, object->anchor));
    }
    for (Place& place : m_places) {
        const ShapeAnchor& anchor = place.objects.front()->anchor;
        // Bounds need all members, hence the second loop. A lone object that moves is measured on
        // its AnchorGrid, as resizeInPlace does later, so that both sizes compare.
        place.bounds =
            place.isObjectThatMoves() ? anchorToTwips(AnchorGrid(sheet, anchor), anchor) : boundsOf(place);
        place.corner = cornerOf(place.firstCell());
        place.wasOnHiddenCell = isOnHiddenCell(place);
    }
    // Only possible once the bounds are known, because isHidden looks at their area.
    std::erase_if(m_places, [&](const Place& place) { return isHidden(place, place.bounds); });
}

void KeptObjectSizes::restore(xlsSSUndoableEdit& edit) const {
    for (const Place& place : m_places) {
        // Hidden before or hidden now: the shift of the first cell's corner is not used here, only
        // the size is put back.
        if (place.isObjectThatMoves() && (place.wasOnHiddenCell || isOnHiddenCell(place))) {
            resizeInPlace(place, edit);
            continue;
        }
        const std::optional<SheetRect> bounds = boundsToKeep(place);
        for (size_t index = 0; bounds && index < place.objects.size(); ++index) {
            xlsShapeBase& object = *place.objects[index];
            const SheetRect box = stretchWith(place.boxes[index], place.bounds, *bounds);
            // An object that already has its box gets no entry in the undo record.
            if (anchorToTwips(m_sheet, object.anchor) == box) continue;
            edit.shapeWillMove(object);
            object.anchor.setCorners(twipsToAnchor(m_sheet, box));
        }
    }
}

void KeptObjectSizes::resizeInPlace(const Place& place, xlsSSUndoableEdit& edit) const {
    xlsShapeBase& object = *place.objects.front();
    const AnchorGrid grid(m_sheet, object.anchor);
    SheetRect box = anchorToTwips(grid, object.anchor);
    // The box comes from the anchor after the change, so a difference here is what the change did
    // to the size.
    if (box.width == place.bounds.width && box.height == place.bounds.height) return;
    box.width = place.bounds.width;
    box.height = place.bounds.height;
    const xlsClientAnchor last = twipsToAnchor(grid, box);
    edit.shapeWillMove(object);
    object.anchor.lastRow = last.lastRow;
    object.anchor.lastCol = last.lastCol;
    object.anchor.dx2 = last.dx2;
    object.anchor.dy2 = last.dy2;
}

int32_t KeptObjectSizes::lastRow() const {
    int32_t last = -1;
    for (const Place& place : m_places)
        for (const xlsShapeBase* object : place.objects) last = std::max(last, object->anchor.lastRow);
    return last;
}

CellPosition KeptObjectSizes::Place::firstCell() const {
    CellPosition first = objects.front()->anchor.topLeft();
    // Row and column are minimised separately, so no member need begin there: members at row 2,
    // column 5 and row 4, column 1 give row 2, column 1.
    for (const xlsShapeBase* object : objects)
        first = {std::min(first.row, object->anchor.firstRow), std::min(first.col, object->anchor.firstCol)};
    return first;
}

bool KeptObjectSizes::isOnHiddenCell(const Place& place) const {
    const CellPosition first = place.firstCell();
    return m_sheet.isRowHidden(first.row) || m_sheet.isColumnHidden(first.col);
}

bool KeptObjectSizes::isHidden(const Place& place, const SheetRect& bounds) const {
    if (place.isObjectThatMoves()) return false;
    return isOnHiddenCell(place) && (place.placement() == Placement::move || !bounds.hasArea());
}

SheetRect KeptObjectSizes::boundsOf(const Place& place) const {
    SheetRect bounds = anchorToTwips(m_sheet, place.objects.front()->anchor);
    for (const xlsShapeBase* object : place.objects) bounds.unionWith(anchorToTwips(m_sheet, object->anchor));
    return bounds;
}

std::optional<SheetRect> KeptObjectSizes::boundsToKeep(const Place& place) const {
    SheetRect bounds = place.bounds;
    if (place.placement() == Placement::free) return bounds;
    // Only groups get here with this placement. They take the size that their cells have now, and
    // restore fits the members into it, unless no area is left to fit them into.
    if (place.placement() == Placement::moveAndSize) {
        bounds = boundsOf(place);
        return bounds.hasArea() ? std::optional(bounds) : std::nullopt;
    }
    const VxPoint corner = cornerOf(place.firstCell());
    // Moves along with the first cell: if its corner was at x 1000 and is now at 1300, the bounds
    // go 300 to the right and keep their size.
    bounds.offset(corner.x - place.corner.x, corner.y - place.corner.y);
    return isHidden(place, bounds) ? std::nullopt : std::optional(bounds);
}

VxPoint KeptObjectSizes::cornerOf(CellPosition cell) const {
    return {static_cast<int32_t>(m_sheet.colRuns.offsetOf(cell.col)),
            static_cast<int32_t>(m_sheet.rowRuns.offsetOf(cell.row))};
}

}  // namespace kx::sheet
