/*
 * Decides for each shape of the original drawing whether it can be copied, and merges the copies
 * with the objects of the workbook into one stacking order. The first pass collects the usable
 * shapes, moves them to their present position and notes which objects they stand for. The second
 * goes through the objects and puts out either the object or its shape. The items point into the
 * given objects and source shapes, which must outlive them.
 */
#include "engine/office/xls_writer/source/kept_shapes.h"

#include <map>

#include "engine/sheet/model/sheet.h"

namespace kx::xls {

using namespace sheet;

namespace {

void FollowCells(SourceShape& shape, const SourceCells& cells, const SourceSheet& sheet) {
    std::optional<xlsClientAnchor> anchor = shape.anchor();
    if (!anchor || shape.isFree() || cells.areInPlace()) return;
    const xlsCellRange today = cells.boxToday(sheet, *anchor);
    // A box beyond the last column of the format cannot be stored, so the shape then keeps its old
    // anchor.
    if (today.lastCol > kLastBiffColumn) return;
    // Replaces only the cells of the anchor; its other fields remain.
    static_cast<xlsCellRange&>(*anchor) = today;
    shape.setAnchor(*anchor);
}

}  // namespace

std::vector<DrawnItem> ArrangeShapes(std::span<const xlsShapeBase* const> objects,
                                     const BiffDrawingReader::ReadDrawing& read, SourceShapes& source,
                                     const SourceCells& cells, const SourceSheet& sheet,
                                     const std::function<bool(const SourceShape&)>& isMadeAnew) {
    struct Kept {
        SourceShape* shape;
        bool hasObjects;
        bool isTaken = false;
    };
    std::vector<Kept> kept;
    std::map<const xlsShapeBase*, size_t> shapeOf;  // indexes of the kept shapes
    for (SourceShape& shape : source.shapes) {
        const size_t anchor = std::ranges::find(read.shapeIds, shape.id()) - read.shapeIds.begin();
        const std::vector<SourceShape::Object> records = shape.objects();
        // The check for an unknown id has to come first, because the index is used in the calls
        // after it. Objects of a shape that is skipped here are saved from the workbook.
        if (anchor == read.shapeIds.size() || records.empty() || !shape.anchor() ||
            records.front().type == ObjectType::comment || isMadeAnew(shape) ||
            !read.objects.isAsRead(anchor, *sheet.sheet, cells))
            continue;
        const std::vector<const xlsShapeBase*> own = read.objects.objectsOf(anchor);
        if (const auto place = read.objects.newPlaceOf(anchor, cells))
            shape.setAnchor(read.objects.isOfGroup(anchor) ? cornersOf(*sheet.sheet, *place)
                                                           : own.front()->cornersInBinaryFiles());
        else if (own.empty())
            FollowCells(shape, cells, sheet);
        // All objects of a group lead to the same kept shape.
        for (const xlsShapeBase* object : own) shapeOf[object] = kept.size();
        kept.push_back({&shape, !own.empty()});
    }

    // Shapes without an object keep their place in the stacking order.
    std::vector<DrawnItem> items;
    size_t passed = 0;
    const auto take = [&](Kept& entry) {
        // The flag is set on the first call, so a group is put out once, at its first object.
        if (!std::exchange(entry.isTaken, true)) items.push_back({nullptr, entry.shape});
    };
    const auto passTo = [&](size_t end) {
        for (; passed < end; ++passed)
            if (!kept[passed].hasObjects) take(kept[passed]);
    };
    // With kept shapes A, B and C, where B has no object, and the objects C, N and A, where N is
    // new, the result is B, C, N, A. A kept shape whose objects are not in the list is left out.
    for (const xlsShapeBase* object : objects) {
        const auto shape = shapeOf.find(object);
        if (shape == shapeOf.end()) {
            items.push_back({object});
            continue;
        }
        passTo(shape->second);
        take(kept[shape->second]);
    }
    passTo(kept.size());
    return items;
}

}  // namespace kx::xls
