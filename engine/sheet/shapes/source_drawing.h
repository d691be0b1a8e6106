// Which drawing objects the shapes and groups of a file's drawing have become: each has an anchor. As long as
// its objects are as they were, a save takes it over with all that they do not hold: effects, links, macros.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class SourceCells;

class SourceDrawing {
public:
    // A picture that stands for an embedded object, which is no part of the drawing.
    struct Preview {
        const xlsShapeBase* object;
        ShapeAnchor before;
        std::string shapeId;  // in the VML drawing and the sheet's list of embedded objects
    };

    // Anchors and their alternatives count from 0, in the order of the part.
    void beginAnchor() { m_anchors.emplace_back(); }
    // Complete, and in its list.
    void add(const xlsShapeBase& object);

    void addPreview(const xlsShapeBase& object, std::string shapeId) {
        m_previews.push_back({&object, object.anchor, std::move(shapeId)});
    }

    const std::vector<Preview>& previews() const { return m_previews; }
    size_t anchorCount() const { return m_anchors.size(); }
    // Whether its objects are all there and look as they did. Those of an anchor that became none are.
    bool isAsRead(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const;
    // Whether the one object of the anchor has another place.
    bool hasMoved(size_t anchor) const;
    std::vector<const xlsShapeBase*> objectsOf(size_t anchor) const;

private:
    struct Object {
        const xlsShapeBase* object;
        ShapeProperties before;
        std::shared_ptr<const struct ChartAsRead> chart;  // null for other objects
    };

    static bool looksAsRead(const Object& object, const SourceCells& cells);

    std::vector<std::vector<Object>> m_anchors;
    std::vector<Preview> m_previews;
};

}  // namespace kx::sheet
