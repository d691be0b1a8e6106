// The content of a diagram (ECMA-376 21.4.3): a tree of points with the author's texts, and the presentation
// points, which have the style and the author's changes of each shape.
#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/drawing/text_body.h"

namespace kx::dml {

// Points have node, asst, doc, parTrans, pres or sibTrans; the others only select points.
enum class DiagramPointType : uint8_t {
    node,
    all,
    asst,
    doc,
    nonAsst,
    nonNorm,
    norm,
    parTrans,
    pres,
    sibTrans
};
std::optional<DiagramPointType> DiagramPointTypeFromName(std::string_view name);

// Switches of a layout, "dir" or "hierBranch", by their names. The handler of varLst and presLayoutVars.
class DiagramLayoutVars : public ElementHandler {
public:
    // Nothing if it is not set here.
    std::optional<std::string_view> find(std::string_view name) const;
    static std::string_view DefaultOf(std::string_view name);

    void startElement(ElementEvent& event) override;

private:
    std::map<std::string, std::string, std::less<>> m_values;
};

class DiagramPrSet : public ElementHandler {
public:
    std::string presAssocId;
    std::string presName;  // of the layout node
    std::string presStyleLbl;
    int32_t presStyleIdx = 0;
    int32_t presStyleCnt = 0;
    int32_t custAng = 0;  // degrees
    bool custFlipHor = false;
    bool custFlipVert = false;
    bool custT = false;  // the sizes of the text are those of its author
    double custScaleX = 1;
    double custScaleY = 1;
    // How far the author has moved it, as the sum of two: shares of its size before that was scaled, and
    // shares of the gap to its neighbour.
    double custLinFactX = 0;
    double custLinFactY = 0;
    double custLinFactNeighborX = 0;
    double custLinFactNeighborY = 0;
    std::optional<ShapeStyleHandler> style;
    DiagramLayoutVars vars;

    bool isMoved() const {
        return custLinFactX != 0 || custLinFactY != 0 || custLinFactNeighborX != 0 ||
               custLinFactNeighborY != 0;
    }

    void read(ElementEvent& event);
    void startElement(ElementEvent& event) override;
};

class DiagramPoint : public ElementHandler {
public:
    std::string modelId;
    DiagramPointType type = DiagramPointType::node;
    DiagramPrSet prSet;
    ShapePropertiesHandler spPr;
    TextBodyHandler text;

    // Each child is preceded by the transition from the parent, and followed by the one to the next sibling.
    const DiagramPoint* parent = nullptr;
    std::vector<const DiagramPoint*> children;
    size_t place = 0;   // its index among the parent's children
    int32_t depth = 0;  // 0 for the document

    bool matches(DiagramPointType wanted) const;
    bool isTransition() const {
        return type == DiagramPointType::parTrans || type == DiagramPointType::sibTrans;
    }
    // For a transition: the child that it belongs to.
    const DiagramPoint& transitionOwner() const;

    void startElement(ElementEvent& event) override;
};

class DiagramDataModel : public ElementHandler {
public:
    DiagramDataModel() = default;
    DiagramDataModel(const DiagramDataModel&) = delete;

    ShapePropertiesHandler background;
    std::string drawingRelId;  // the part with the shapes of the last layout, in newer files

    // Builds the tree after the part has been read. Ignores connections that would form a cycle, give a point
    // a second parent or nest points too deeply.
    void connect();
    // Null without one.
    const DiagramPoint* document() const { return m_document; }
    const DiagramPoint* findPresPoint(const DiagramPoint& point, const std::string& presName) const;
    // Whose texts the last layout had in the shape of this presentation point.
    std::vector<const DiagramPoint*> pointsShownBy(const DiagramPoint& presPoint) const;

    void startElement(ElementEvent& event) override;

private:
    struct Connection {
        int32_t order;
        std::string destId;
        std::string parTransId;
        std::string sibTransId;
    };

    void addPoint(ElementEvent& event);
    void addConnection(const ElementEvent& event);
    DiagramPoint* findPoint(const std::string& modelId) const;
    DiagramPoint& transition(const std::string& modelId, DiagramPointType type);
    void adoptChildren(DiagramPoint& parent);

    std::deque<DiagramPoint> m_points;
    std::unordered_map<std::string, DiagramPoint*> m_pointsById;
    std::unordered_map<std::string, std::vector<Connection>> m_connections;  // by their source
    std::map<std::pair<std::string, std::string>, const DiagramPoint*> m_presPoints;
    std::unordered_map<std::string, std::vector<std::string>> m_shownPoints;  // by their presentation points
    DiagramPoint* m_document = nullptr;
};

}  // namespace kx::dml
