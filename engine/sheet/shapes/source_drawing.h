// Maps the anchors of a file's drawing to the drawing objects that were made from them, with their state when
// they were read. So saving rewrites only what users have changed, and keeps everything that the objects do
// not hold: effects, links, macros, diagrams.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/sheet/model/cells/runs.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class SourceCells;

class SourceDrawing {
public:
    // A picture that represents an embedded object, which is not part of the drawing.
    struct Preview {
        const xlsShapeBase* object;  // only valid while the sheet has it
        uint64_t serial;
        ShapeAnchor before;
        std::string shapeId;  // in the VML drawing and the sheet's list of embedded objects
    };

    // Anchors and their alternatives count from 0, in the order of the part.
    void beginAnchor() { m_anchors.emplace_back(); }
    // Before the objects of a group or a diagram. That of a single object is its own.
    void setPlace(const xlsSheet& sheet, const ShapeAnchor& place);
    // The object must be complete and in its list. `fileId` is the id of its element, which the list may have
    // had to replace.
    void add(const xlsShapeBase& object, int32_t fileId = 0);

    void addPreview(const xlsShapeBase& object, std::string shapeId) {
        m_previews.push_back({&object, object.serial(), object.anchor, std::move(shapeId)});
    }

    const std::vector<Preview>& previews() const { return m_previews; }
    // The same for a copy of the sheet, with its own objects. It has no embedded ones.
    SourceDrawing ofCopy(const xlsSheet& original, const xlsSheet& copy) const;
    // Whether the sheet still has the object with this number.
    static bool exists(uint64_t serial, const xlsSheet& sheet);

    size_t anchorCount() const { return m_anchors.size(); }
    // Whether its objects are members of a group or a diagram. That may have others, which the sheet lacks.
    bool isOfGroup(size_t anchor) const {
        const std::vector<Object>& objects = m_anchors[anchor].objects;
        return !objects.empty() && objects.front().before.groupId != 0;
    }
    // Whether all its objects still exist and look as they did. True for an anchor without objects.
    bool isAsRead(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const;
    // Whether all its objects still exist, even if they look different. The members of a group must have kept
    // their places in it, but it may have been moved and stretched.
    bool isWhole(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const;
    struct ChangedObject {
        const xlsShapeBase* object;
        std::unique_ptr<xlsShapeBase> asRead;  // but at its present position
        int32_t fileId;
    };
    // The objects of a complete anchor that look different.
    std::vector<ChangedObject> changesIn(size_t anchor, const SourceCells& cells) const;
    // Where a whole anchor with objects is today, if the file has another place for it. That may also be the
    // same one, in cells that have another size.
    std::optional<ShapeAnchor> newPlaceOf(size_t anchor, const SourceCells& cells) const;
    // How many times as wide and high the objects of an anchor are together as when they were read.
    std::pair<double, double> stretchOf(size_t anchor) const;
    std::vector<const xlsShapeBase*> objectsOf(size_t anchor) const;

private:
    struct Object {
        const xlsShapeBase* object;  // only valid while the sheet has it
        uint64_t serial;
        ShapeProperties before;
        SheetRect box;  // in twips, as it was read
        int32_t fileId;
        std::shared_ptr<const struct ChartAsRead> chart;  // null for other objects
    };

    struct Anchor {
        std::optional<ShapeAnchor> place;
        SheetRect box;
        std::array<RunFormat, 4> cornerCells;  // the rows and columns that its corners are in
        std::vector<Object> objects;
    };

    static bool looksAsRead(const Object& object, const SourceCells& cells);
    // Around all of them, as they were read and today.
    static std::pair<SheetRect, SheetRect> boundsOf(const std::vector<Object>& objects);
    // Whether the objects are where their cells have taken them.
    static bool followedCells(const std::vector<Object>& objects, const SourceCells& cells);

    std::vector<Anchor> m_anchors;
    std::vector<Preview> m_previews;
};

}  // namespace kx::sheet
