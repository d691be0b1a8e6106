// The object of a drawing that shows something else: a table, a chart, a diagram or an embedded object
// (ECMA-376 19.3.1.21). Charts and diagrams are in parts of their own, which the frame only names.
#pragma once

#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/ooxml/drawing/shape_tree.h"

namespace kx::dml {

class TableHandler;

// `partName` is the part whose relationships the ids belong to.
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

// From the attributes of "chart" and of "relIds".
ChartGraphic ReadChartGraphic(const ElementEvent& event);
DiagramGraphic ReadDiagramGraphic(const ElementEvent& event);

// The table that starts with "tbl", which gets the element's children.
std::shared_ptr<TableHandler> createTableHandler(ElementEvent& event);

// The shapes of a diagram (ooxml/diagram) that is in `box`, from the back to the front, placed and in
// twips. None when a part cannot be read.
std::vector<std::unique_ptr<ShapeTreeElementHandler>> loadDiagram(OpcPackage& package,
                                                                  const DiagramGraphic& diagram,
                                                                  const VxRect& box, const DmlTheme* theme);

}  // namespace kx::dml
