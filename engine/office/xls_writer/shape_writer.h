// Writes a drawing object as the properties of an OfficeArt shape: the inverse of xls/shape_properties.h.
#pragma once

#include "engine/common/stream/byte_writer.h"
#include "engine/office/art/blip_store_writer.h"
#include "engine/office/art/property_table.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx {
struct ImageAttributes;
struct ShapeFill;
struct ShapeItem;
namespace sheet {
class xlsShapeImage;
}
}  // namespace kx

namespace kx::xls {

// [MS-XLS] 2.5.193 OfficeArtClientAnchorSheet, without its flags.
ByteWriter CornersOf(const sheet::xlsClientAnchor& anchor);
void AddOpacity(art::CShapePropTable& table, art::Property id, uint8_t opacity);
// The direction of a gradient, without its colours.
void WriteShade(art::CShapePropTable& table, const ShapeFill& fill);

class ShapePropertyWriter {
public:
    // The object's pictures are added to the store.
    ShapePropertyWriter(const sheet::xlsShapeBase& object, art::BlipStoreWriter& pictures);

    int32_t shapeType;  // the type in the format
    sheet::ObjectType objectType;
    art::CShapePropTable table;
    bool isIncomplete = false;  // one of its pictures, or some of its vertices, could not be written

private:
    uint32_t writeBlip(int32_t pictureIndex);
    // With these effects drawn into it.
    uint32_t writeBlip(int32_t pictureIndex, const ImageAttributes& effects);
    void writePicture(const sheet::xlsShapeImage& picture, ShapeItem& item);
    void writeOfficeArtFillProps(const ShapeFill& fill);
    void writeOfficeArtShadowProps(const sheet::xlsShadow& shadow);
    void writeOutline(const ShapeGeometry& geometry);
    void writeTextPlace(const sheet::ShapeText& text, const ShapeGeometry& geometry);

    const sheet::xlsShapeBase& m_object;
    art::BlipStoreWriter& m_pictures;
};

}  // namespace kx::xls
