// What a DOCX file has besides paragraphs.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace kx {
class CFrame;
class XmlElementNode;
struct CParaAttr;
struct ExportSection;
}  // namespace kx

namespace kx::word {
struct FileMark;
}

namespace kx::docx_writer {

class PartWriter;
struct DocxWriter;

// ---- tables.cpp

// An inline table is aligned and indented as its paragraph. False, and nothing is written, for one without
// cells.
bool WriteTable(PartWriter& part, XmlElementNode& container, CFrame& table, const CParaAttr& paragraph);

// ---- drawings.cpp

// As a run. Pictures with effects that VML lacks, and charts, are DrawingML; all else is VML.
void writeDrawingRun(PartWriter& part, XmlElementNode& parent, CFrame& frame);

// The picture of an object that a DOC file has embedded. False, and nothing is written, without its data.
bool WriteFileObject(PartWriter& part, XmlElementNode& parent, CFrame& frame, const word::FileMark& object);

// ---- kept_drawing.cpp

// Into a run. False, and nothing is written, for a frame that is not as the file has it.
bool WriteKeptDrawing(PartWriter& part, XmlElementNode& run, CFrame& frame);

// ---- sections.cpp

// The colour or picture of the pages.
void WriteBackground(PartWriter& part);
bool HasBackground(const DocxWriter& save);
bool HasEvenPageFurniture(const DocxWriter& save);

// For the sections in their order: one without a header of its own has that of the one before.
class SectionWriter {
public:
    explicit SectionWriter(DocxWriter& save);
    // Writes the parts of its headers and footers, and answers its "w:sectPr".
    std::unique_ptr<XmlElementNode> write(const ExportSection& source);

private:
    struct Furniture {
        const char* kind;
        const char* root;
        int32_t partCount = 0;
        std::array<CFrame*, 3> inherited{};  // default, first, even
    };

    void writeHeaderFooter(XmlElementNode& properties, Furniture& furniture, size_t page, CFrame* frame);

    DocxWriter& m_save;
    std::vector<std::string> m_inSource;  // each as the file has it; none when they are not the same ones
    size_t m_count = 0;
    Furniture m_headers{"header", "w:hdr"};
    Furniture m_footers{"footer", "w:ftr"};
};

// ---- Whole parts, each only where the text has used it

void WriteNotes(DocxWriter& save);
void writeComments(DocxWriter& save);
void writeNumbering(DocxWriter& save);
void writeStyles(DocxWriter& save);
void writeFontTable(DocxWriter& save);
void writeSettings(DocxWriter& save);
void writeWebSettings(DocxWriter& save);
// A document that came from a DOCX file keeps its title, author and custom properties.
void WriteProperties(DocxWriter& save);

}  // namespace kx::docx_writer
