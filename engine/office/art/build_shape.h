// From a frame of the word processor to an OfficeArt shape: the way back of apply_shape.h. Its id, its anchor
// and its text are the host format's.
//
// What the format has no type for, and what has adjust values in the units of DrawingML, is written as its
// outline. The members of a group have their final places, so a group itself is neither turned nor mirrored.
#pragma once

#include "engine/office/art/art_reader.h"
#include "engine/office/art/blip_store_writer.h"

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::art {

// With its type, its properties, and the flags that say what it is; without members.
COfficeArtShape BuildShapeProperties(const CWpDocument& document, CFrame& frame, BlipStoreWriter& blips);

// Its box as files have it (xwp/frame/rotation.h); that of a group is the one around its members.
VxRect GetFileBox(const CFrame& frame);
// Whether it has more than an empty paragraph.
bool HasShapeText(const CFrame& frame);

// The start of an OfficeArtSpContainer, up to the records of the host format.
void WriteShapeRecords(CStream& out, const COfficeArtShape& shape);

}  // namespace kx::art
