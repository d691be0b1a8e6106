// Drawing objects that are not sized with their cells keep their size when rows or columns change theirs. A
// group counts as one object, in which its members keep their places.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

// To be made before the change.
class KeptObjectSizes {
public:
    explicit KeptObjectSizes(xlsSheet& sheet);
    void restore(xlsSSUndoableEdit& edit) const;
    // The last row beneath these objects; -1 without any.
    int32_t lastRow() const;

private:
    // An object, or the members of a group.
    struct Place {
        std::vector<xlsShapeBase*> objects;
        std::vector<SheetRect> boxes;
        SheetRect bounds;
        VxPoint corner;  // of the first cell
        bool wasOnHiddenCell = false;

        Placement placement() const { return objects.front()->anchor.placement; }
        bool isObjectThatMoves() const {
            return placement() == Placement::move && objects.front()->groupId == 0;
        }
        CellPosition firstCell() const;
    };

    bool isOnHiddenCell(const Place& place) const;
    // Groups of hidden cells get their size back when these are shown.
    bool isHidden(const Place& place, const SheetRect& bounds) const;
    // The first corner stays in its cell, hidden or not.
    void resizeInPlace(const Place& place, xlsSSUndoableEdit& edit) const;
    SheetRect boundsOf(const Place& place) const;
    std::optional<SheetRect> boundsToKeep(const Place& place) const;
    VxPoint cornerOf(CellPosition cell) const;

    xlsSheet& m_sheet;
    std::vector<Place> m_places;
};

}  // namespace kx::sheet
