// Converts the properties of an OfficeArt shape ([MS-ODRAW] 2.3) to a drawing object of a sheet. Missing
// properties get the default of the format.
#pragma once

#include <span>

#include "engine/office/art/art_reader.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {
class xlsWorkbook;
}

namespace kx::xls {

class ShapePropertyReader {
public:
    // `pictures` has the workbook's index for each entry of the blip store, or -1. All arguments must outlive
    // the reader.
    ShapePropertyReader(const art::CShapePropTable& table, const sheet::xlsWorkbook& workbook,
                        std::span<const int32_t> pictures)
        : m_table(table), m_workbook(workbook), m_pictures(pictures) {}

    // Sets everything except name, position, rotation, flips and text. Null for a type without an outline.
    std::unique_ptr<sheet::xlsShapeBase> createObject(int32_t shapeType, sheet::xlsSheet& sheet) const;

    // Reads the name, the description and the visibility, also for charts.
    void readIdentity(sheet::ShapeProperties& object) const;

    // Also used for the elements of charts.
    void fillAttributes(sheet::xlsFillAttr& fill) const;
    void lineAttributes(sheet::xlsLineAttr& line) const;

private:
    std::unique_ptr<sheet::xlsShapeBase> createKind(int32_t shapeType, sheet::xlsSheet& sheet) const;
    sheet::ColorValue colorOf(art::Property id) const;
    int32_t getPictureIndex(art::Property id) const;
    void readPattern(sheet::xlsFillAttr& fill) const;
    void readShade(sheet::xlsFillAttr& fill, uint32_t fillType) const;
    sheet::xlsShadow readShadow() const;
    void readTextPlace(sheet::ShapeText& text) const;

    const art::CShapePropTable& m_table;
    const sheet::xlsWorkbook& m_workbook;
    std::span<const int32_t> m_pictures;
};

}  // namespace kx::xls
