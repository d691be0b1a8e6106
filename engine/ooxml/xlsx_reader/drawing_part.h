// The drawing part of a sheet (ECMA-376 20.5): each anchor becomes drawing objects when it ends.
#pragma once

#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/xlsx_reader/legacy_drawing.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xlsx {

class XlsxDrawingReader : public ElementHandler {
public:
    XlsxDrawingReader(XlsxWorkbook& file, sheet::xlsSheet& sheet)
        : m_file(file), m_sheet(sheet), m_source(file.drawings[&sheet]) {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    // Shows an embedded object by its preview, a shape in the VML drawing of the sheet's part.
    void addObjectPreview(const std::string& sheetPart, const std::string& shapeId);

private:
    struct XlsxAnchor {
        AnchorMarker from;
        AnchorMarker to;
        std::optional<VxPoint> position;  // twips, in place of `from`
        std::optional<VxPoint> size;      // in place of `to`
        sheet::Placement placement = sheet::Placement::moveAndSize;
        bool locked = true;
        bool printable = true;
        std::unique_ptr<dml::ShapeTreeElementHandler> shape;
    };
    // What a shape has from the groups around it.
    struct Surroundings {
        const GroupTransform* group = nullptr;
        double centre = 0;                        // of the outermost group, across the sheet
        const sheet::AnchorGrid* grid = nullptr;  // that the outermost is measured by
        int32_t groupId = 0;
        bool visible = true;
    };

    void append(std::unique_ptr<sheet::xlsShapeBase> object);
    sheet::ShapeAnchor placeOfAnchor() const;
    void addShape(const dml::ShapeTreeElementHandler& shape, const Surroundings& around);
    void addDiagram(const dml::DiagramGraphic& diagram, const ShapePose& pose, Surroundings around);
    void applyShapeProperties(const dml::ShapeTreeElementHandler& shape, sheet::xlsShapeBase& object);
    std::vector<std::unique_ptr<sheet::xlsShapeBase>> createShape(const dml::ShapeTreeElementHandler& shape);
    std::unique_ptr<sheet::xlsShapeBase> loadPicture(const dml::ShapeTreeElementHandler& shape);
    std::unique_ptr<sheet::xlsShapeBase> createCustomShape(const dml::ShapeTreeElementHandler& shape);
    std::unique_ptr<sheet::xlsShapeBase> createOutline(const dml::ShapeTreeElementHandler& shape);
    std::unique_ptr<sheet::xlsShapeBase> createTextEffect(const dml::TextBodyHandler& body,
                                                          const sheet::ShapeText& text);
    // Null for one that is passed over. The caller names and places it.
    std::unique_ptr<sheet::xlsShapeBase> createChart(const dml::ChartGraphic& chart);

    XlsxWorkbook& m_file;
    sheet::xlsSheet& m_sheet;
    sheet::SourceDrawing& m_source;
    XlsxAnchor m_anchor;  // that is being read
    int32_t m_groupCount = 0;
};

}  // namespace kx::xlsx
