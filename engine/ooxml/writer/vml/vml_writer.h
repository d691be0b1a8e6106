// Writes the drawings of a word-processor document as VML (ECMA-376 Part 4, 19.1), for "w:pict" of a DOCX
// file and for the pages of a note: shapes, lines, freehand strokes, pictures, text boxes, text effects and
// groups. ooxml/vml reads the same.
#pragma once

#include <cstdint>
#include <set>
#include <string>

namespace kx {
class CFrame;
class XmlElementNode;
struct ExportedPicture;
}  // namespace kx

namespace kx::vml {

// Notes have words of their own in the style: "flipX", "flipY", "underBasic" for what lies behind the text,
// and "paragraph" and "column" among the things that a place is measured from.
enum class Dialect : uint8_t { wordprocessing, note };

// What the file around the shapes brings. It is asked for the members of groups too.
class WriterHost {
public:
    virtual ~WriterHost() = default;
    // Stores the picture, and answers the id of a relationship to it from the part that is being written.
    virtual std::string addImageRelationship(CFrame& frame, const ExportedPicture& picture) = 0;
    // Puts the frame's text into its "v:textbox". Not asked for a frame with only an empty paragraph.
    virtual void writeFrameText(CFrame& frame, XmlElementNode& textBox) = 0;
    // May add to the finished element of a frame.
    virtual void finishShape(CFrame&, XmlElementNode&) {}
};

// One for each part: it defines a "v:shapetype" before the first shape of that type.
class VmlWriter {
public:
    VmlWriter(WriterHost& host, Dialect dialect) : m_host(host), m_dialect(dialect) {}

    // Appends the frame's element to `parent`, and answers it. A floating frame is placed at m_nPosX and
    // m_nPosY if it hangs in the text, else where it is on its page. Null, and nothing is written, for a
    // frame that is no drawing: a table, a chart, an embedded page.
    XmlElementNode* writeShape(XmlElementNode& parent, CFrame& frame);

private:
    friend class ShapeWriter;

    WriterHost& m_host;
    Dialect m_dialect;
    std::set<int32_t> m_definedTypes;
};

}  // namespace kx::vml
