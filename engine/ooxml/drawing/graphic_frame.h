// An object of a drawing that contains a table, a chart, a diagram or an embedded object (ECMA-376
// 19.3.1.21). Charts and diagrams are in separate parts, to which the frame refers.
#pragma once

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/ooxml/drawing/shape_tree.h"

namespace kx::dml {

class TableHandler;

// `partName` is the part with the relationships of the ids.
struct ChartGraphic {
    std::string partName;
    std::string chartRelId;
};

struct TableGraphic {
    std::shared_ptr<TableHandler> table;
};

struct OleGraphic {
    std::string partName;
    std::string relId;
    std::u16string name;
    std::string progId;
    std::string spid;  // of its preview in the VML drawing
    int32_t imgW = 0;  // twips
    int32_t imgH = 0;
    bool showAsIcon = false;
    std::shared_ptr<PictureHandler> preview;  // in newer files; not placed
};

struct DiagramGraphic {
    std::string partName;
    std::string dataRelId;
    std::string layoutRelId;
    std::string styleRelId;
    std::string colorsRelId;
};

class GraphicFrameHandler : public ShapeTreeElementHandler {
public:
    static constexpr Kind kKind = Kind::graphicFrame;
    GraphicFrameHandler() : ShapeTreeElementHandler(kKind) {}

    std::string uri;
    std::variant<std::monostate, ChartGraphic, TableGraphic, OleGraphic, DiagramGraphic> graphic;

    void startElement(ElementEvent& event) override;

private:
    void readGraphic(std::string_view name, ElementEvent& event);
};

// Read the attributes of "chart" and of "relIds".
ChartGraphic ReadChartGraphic(const ElementEvent& event);
DiagramGraphic ReadDiagramGraphic(const ElementEvent& event);

// Creates the table that starts with "tbl", and which gets the element's children.
std::shared_ptr<TableHandler> createTableHandler(ElementEvent& event);

// Returns the shapes of a diagram (ooxml/diagram) in `box`, from the back to the front, placed and in twips.
// Empty when a part cannot be read.
std::vector<std::unique_ptr<ShapeTreeElementHandler>> loadDiagram(OpcPackage& package,
                                                                  const DiagramGraphic& diagram,
                                                                  const VxRect& box, const DmlTheme* theme);

}  // namespace kx::dml
