// The size of the tiles of a textured fill ([MS-ODRAW] 2.3.7.12 and 2.3.7.24). Files have it as a length,
// PictureTiles as a part of the picture's own size. Without it, a tile is as large as the picture.
#pragma once

#include <cstdint>
#include <span>

#include "engine/shape/geometry/picture_tiles.h"

namespace kx::art {

class CShapePropTable;

// `picture` is the bytes of the picture's file.
PictureTiles ReadTiles(const CShapePropTable& table, std::span<const uint8_t> picture);
void WriteTileSize(CShapePropTable& table, const PictureTiles& tiles, std::span<const uint8_t> picture);

}  // namespace kx::art
