// Writes the text of a frame as the records of a text box. All formats are written explicitly, so that the
// text looks the same with any master.
#pragma once

#include <string_view>

#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"
#include "engine/xwp/text/text_scale.h"

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

struct ShapeText {
    Bytes records;    // the records after the TextHeaderAtom
    Bytes numbering;  // the body of a StyleTextProp9Atom; empty without numbered paragraphs

    friend bool operator==(const ShapeText&, const ShapeText&) = default;
};

// Empty for a frame that cannot have text. With a scale (xwp/text/text_scale.h), its letters get the sizes
// that are shown with that, else those that are seen.
ShapeText buildShapeText(const CWpDocument& document, const CFrame& frame, DocumentTables& tables,
                         int32_t scale = kWholeText);

// The click action of a shape or a text, for an address or that of a ShowLink, and its id.
void WriteLinkAction(CStream& out, std::u16string_view address, uint32_t hyperlinkId);
// For the ProgTags of a shape's client data. Does nothing for an empty `numbering`.
void WriteNumberingTag(CStream& out, std::span<const uint8_t> numbering);

}  // namespace kx::ppt
