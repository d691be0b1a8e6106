// Converts a frame of the word processor to an OfficeArt shape: the inverse of apply_shape.h. Its id, anchor
// and text are added by the writer of the host format.
//
// Shapes without a type in the format, and those with adjust values in the units of DrawingML, are written
// with an explicit outline. A group may be turned, but is never mirrored: its members are.
#pragma once

#include "engine/office/art/art_reader.h"
#include "engine/office/art/blip_store_writer.h"

namespace kx {
class CFrame;
class CPictureFrame;
class CWpDocument;
struct CFillAttr;
}  // namespace kx

namespace kx::art {

// Sets the type, the properties, the flags and the coordinates of a group; does not add members.
COfficeArtShape BuildShapeProperties(const CWpDocument& document, CFrame& frame, BlipStoreWriter& blips);

// A fill cannot be cropped or recoloured, nor have a colour behind its clear parts, so this is drawn into the
// picture. Returns its number in the store, 0 for none.
uint32_t AddFillPicture(CPictureFrame& frame, BlipStoreWriter& blips, const CFillAttr& behind);

// Its box in the form for files: that of a shape on its side is the one after its rotation. The members of a
// group are where they were before the group was turned.
VxRect GetFileBox(const CFrame& frame);
// Whether it has more than an empty paragraph.
bool HasShapeText(const CFrame& frame);
// Whether a file needs its text, even if that is only the format for later text.
bool TakesShapeText(const CWpDocument& document, const CFrame& frame);

// The start of an OfficeArtSpContainer, up to the records of the host format.
void WriteShapeRecords(CStream& out, const COfficeArtShape& shape);

}  // namespace kx::art
