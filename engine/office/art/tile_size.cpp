/*
 * Converts between the size of a tile in EMU and its scale against the picture's own size. Both
 * directions get that size from EmuSizeOf, out of the pixels and resolution of the picture's file,
 * so a scale survives writing and reading up to rounding. Where the size cannot be found, the
 * reader leaves the default scale and the writer adds nothing.
 */
#include "engine/office/art/tile_size.h"

#include <optional>

#include "engine/common/numbers.h"
#include "engine/image/codec/image_detect.h"
#include "engine/office/art/property_table.h"

namespace kx::art {

namespace {

// [MS-ODRAW] 2.4.12 MSODZTYPE
constexpr uint32_t msodztypeA = 1;  // the lengths are EMU

struct Size {
    double width = 0;
    double height = 0;
};

std::optional<Size> EmuSizeOf(std::span<const uint8_t> picture) {
    constexpr double kInch = 914400;
    constexpr int32_t kUsualDpi = 96;
    ImageInfo info;
    if (picture.empty() || !GetImageInfo(picture, info) || info.width <= 0 || info.height <= 0) return {};
    // 192 pixels at 96 dpi are 2 inches, 1828800 EMU. A resolution of 0 counts as 96.
    return Size{info.width * kInch / (info.xDpi > 0 ? info.xDpi : kUsualDpi),
                info.height * kInch / (info.yDpi > 0 ? info.yDpi : kUsualDpi)};
}

}  // namespace

PictureTiles ReadTiles(const CShapePropTable& table, std::span<const uint8_t> picture) {
    PictureTiles tiles;
    const int32_t width = table.getSigned(Property::fillWidth).value_or(0);
    const int32_t height = table.getSigned(Property::fillHeight).value_or(0);
    if (table.get(Property::fillDztype) != msodztypeA || width <= 0 || height <= 0) return tiles;
    if (const std::optional<Size> own = EmuSizeOf(picture)) {
        tiles.scaleX = width / own->width;
        tiles.scaleY = height / own->height;
    }
    return tiles;
}

void WriteTileSize(CShapePropTable& table, const PictureTiles& tiles, std::span<const uint8_t> picture) {
    // A scale of 1 needs no properties, as the reader's default means the same.
    if (tiles.scaleX == 1 && tiles.scaleY == 1) return;
    const std::optional<Size> own = EmuSizeOf(picture);
    if (!own) return;
    table.addProperty(Property::fillWidth, ToInt(own->width * tiles.scaleX + 0.5));
    table.addProperty(Property::fillHeight, ToInt(own->height * tiles.scaleY + 0.5));
    table.addProperty(Property::fillDztype, msodztypeA);
}

}  // namespace kx::art
