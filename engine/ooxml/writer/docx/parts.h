// The writers of everything in a DOCX file except paragraphs.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/xwp/export/content_hash.h"

namespace kx {
class CFrame;
class XmlElementNode;
struct CParaAttr;
struct CSectionBreak;
struct ExportSection;
struct SectionFurniture;
}  // namespace kx

namespace kx::word {
struct FileMark;
}

namespace kx::docx_writer {

class PartWriter;
struct DocxWriter;

// ---- tables.cpp

// What a table in the text was like in the file.
struct TableInFile {
    XmlSource markup;
    const TableHash& content;
    const CParaAttr& paragraph;
};

// An inline table is aligned and indented as its paragraph. One that was changed keeps what the file says of
// it, and of the rows and cells that it still has. False, and nothing is written, for one without cells.
bool WriteTable(PartWriter& part, XmlElementNode& container, CFrame& table, const CParaAttr& paragraph,
                const std::optional<TableInFile>& inFile = {});

// ---- drawings.cpp

// Writes a run. Charts, and pictures with what VML or its readers lack, are written as DrawingML;
// everything else as VML.
void writeDrawingRun(PartWriter& part, XmlElementNode& parent, CFrame& frame);

// The "wp:positionH" and "wp:positionV" of a floating frame, and its size in their units.
void WritePositions(XmlElementNode& anchor, const CFrame& frame,
                    const word::AlignedFrames::Alignments& aligned = {});
std::pair<int64_t, int64_t> ExtentOf(const CFrame& frame);

// Writes an embedded object from a DOC file with its picture. Returns false, and writes nothing, if its data
// is missing.
bool WriteFileObject(PartWriter& part, XmlElementNode& parent, CFrame& frame, const word::FileMark& object);

// ---- kept_drawing.cpp

// Writes the original markup into a run. Returns false, and writes nothing, for a frame that has changed.
bool WriteKeptDrawing(PartWriter& part, XmlElementNode& run, CFrame& frame);

// ---- sections.cpp

// The background colour or picture of the pages.
void WriteBackground(PartWriter& part);
bool HasBackground(const DocxWriter& save);
bool HasEvenPageFurniture(const DocxWriter& save);

// To be used for all sections in their order, since a section without a header has that of the one before.
class SectionWriter {
public:
    explicit SectionWriter(DocxWriter& save);
    // Writes the parts of its headers and footers, and answers its "w:sectPr". `place` is where the main part
    // of the file has text of the section.
    std::unique_ptr<XmlElementNode> write(const ExportSection& source, std::optional<size_t> place);

private:
    struct Furniture {
        const char* kind;
        const char* root;
        int32_t partCount = 0;
        std::array<CFrame*, 3> inherited{};                    // default, first, even
        std::vector<std::pair<CFrame*, std::string>> written;  // with the relationships to their parts
    };

    XmlSource findInFile(std::optional<size_t> place);
    void writeHeadersAndFooters(XmlElementNode& properties, const SectionFurniture& pages, XmlSource inFile);
    void writeHeaderFooter(XmlElementNode& properties, Furniture& furniture, size_t page, CFrame* frame,
                           bool isNamed);
    bool haveSameText(CFrame* a, CFrame* b);
    std::string formatOf(const CSectionBreak& section, bool hasTitlePage) const;

    DocxWriter& m_save;
    const std::string m_mainPart;     // of a file that cannot be taken over; else empty
    std::vector<XmlSource> m_inFile;  // its sections
    bool m_hasGutterAtTop = false;
    size_t m_count = 0;
    Furniture m_headers{"header", "w:hdr"};
    Furniture m_footers{"footer", "w:ftr"};
};

// ---- Complete parts, written only if the text uses them

void WriteNotes(DocxWriter& save);
void writeComments(DocxWriter& save);
void writeNumbering(DocxWriter& save);
void writeStyles(DocxWriter& save);
void writeFontTable(DocxWriter& save);
void writeSettings(DocxWriter& save);
void writeWebSettings(DocxWriter& save);
// A document from a DOCX file keeps its title, author and custom properties.
void WriteProperties(DocxWriter& save);

}  // namespace kx::docx_writer
