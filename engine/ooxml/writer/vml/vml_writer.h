// Writes the drawings of a word-processor document as VML (ECMA-376 Part 4, 19.1), for "w:pict" of a DOCX
// file and for the pages of a note: shapes, lines, freehand strokes, pictures, text boxes, text effects and
// groups. The reader is in ooxml/vml.
#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "engine/office/word/aligned_frames.h"

namespace kx {
class CFrame;
class CPictureFrame;
class XmlElementNode;
struct ExportedPicture;
}  // namespace kx

namespace kx::vml {

// Notes have additional keywords in the style: "flipX", "flipY", "underBasic" for shapes behind the text, and
// "paragraph" and "column" as bases of positions.
enum class Dialect : uint8_t { wordprocessing, note };

// Implemented by the writer of the surrounding file. Also called for the members of groups.
class WriterHost {
public:
    virtual ~WriterHost() = default;
    // Stores the picture, and returns the id of a relationship to it from the current part.
    virtual std::string addImageRelationship(CFrame& frame, const ExportedPicture& picture) = 0;
    // The same for the frame's own picture. Empty for an invalid one.
    virtual std::string addImageRelationship(CPictureFrame& frame);
    // Writes the frame's text into its "v:textbox". Not called for a frame with only an empty paragraph,
    // unless that has a format for later text.
    virtual void writeFrameText(CFrame& frame, XmlElementNode& textBox) = 0;
    // The z-index of a floating frame. That of a note counts the frames below it, as does the usual answer.
    virtual int32_t getLayer(const CFrame& frame) const;
    // How a floating frame is aligned on its page. Notes have only offsets.
    virtual word::AlignedFrames::Alignments alignmentsOf(const CFrame&) const { return {}; }
    // May add to the finished element of a frame.
    virtual void finishShape(CFrame&, XmlElementNode&) {}
};

// The place and size of a floating frame, as a part of the style of its shape in a "w:pict".
std::string PlaceStyle(const CFrame& frame);
// Whether its lines are broken at its sides.
std::string WrapStyle(const CFrame& frame);

// One object for each part, since it writes a "v:shapetype" before the first shape of that type.
class VmlWriter {
public:
    VmlWriter(WriterHost& host, Dialect dialect) : m_host(host), m_dialect(dialect) {}

    // Appends the frame's element to `parent`, and returns it. A floating frame has the position m_nPosX,
    // m_nPosY if it is anchored in the text, otherwise its position on the page. Returns null, and writes
    // nothing, for a frame that is not a drawing: a table, a chart, an embedded page.
    XmlElementNode* writeShape(XmlElementNode& parent, CFrame& frame);

private:
    friend class ShapeWriter;

    WriterHost& m_host;
    Dialect m_dialect;
    std::set<int32_t> m_definedTypes;
};

}  // namespace kx::vml
