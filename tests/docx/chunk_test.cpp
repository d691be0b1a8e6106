// Files that a document embeds to show their text.
#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "tests/docx/outline.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// The relationship id is also the part's key in DocxParts, so Chunk(1) refers to whatever the map
// holds under "aFChunk1". Several chunks may name the same part.
std::string Chunk(int number) { return "<w:altChunk r:id='aFChunk" + std::to_string(number) + "'/>"; }

// Goes back to the start first, because BuildDocx hands over the stream as the writer left it and
// readRest gives what lies after the current position.
std::string BytesOf(CStream& file) {
    file.seek(0);
    return std::string(AsText(file.readRest().span()));
}

// Unlike ReadDocx it declares the namespaces, since the saving tests look for unedited XML that is
// carried over unchanged.
std::unique_ptr<CWpDocument> Read(const DocxParts& parts) {
    auto document = OpenDocx(BuildDocx(parts, {}, kDeclarations));
    document->m_Name = Utf8ToRefString("a.docx");
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    return document;
}

// The table and the list give the outline more than plain text to show: brackets for the cell, a
// bullet and a tab for the item.
const std::string kPage =
    "<html><p>a <b>page</b></p><table><tr><td>cell</td></tr></table><ul><li>item</li></ul></html>";

TEST(DocxChunk, IsShownWhereItStandsWhateverItsKind) {
    const std::string message =
        "MIME-Version: 1.0\r\nContent-Type: multipart/related; boundary=x\r\n\r\n--x\r\nContent-Type: "
        "text/html\r\n\r\n<p>message</p>\r\n--x--\r\n";
    // A whole package serves as the third chunk and half of one as the fourth. A zip archive has
    // its directory at the end, so the cut takes that away.
    const std::string document = BytesOf(*BuildDocx({{"document", P("document")}}));
    // The last one is damaged, and stays in the file.
    const auto seen =
        Read({{"document", P("1") + Chunk(1) + P("2") + Chunk(2) + P("3") + Chunk(3) + "<w:tbl><w:tr><w:tc>" +
                               Chunk(2) + "<w:p/></w:tc></w:tr></w:tbl>" + Chunk(4) + P("4")},
              {"aFChunk1", kPage},
              {"aFChunk2", message},
              {"aFChunk3", document},
              {"aFChunk4", document.substr(0, document.size() / 2)}});
    // In the cell, the message stands before the cell's own empty paragraph. The fourth chunk adds
    // nothing, not even an empty line, between the table and "4".
    EXPECT_EQ(Outline(*seen), "1|a page|{[cell|]}|\u25CF\titem|2|message|3|document|{[message||]}|4|");
}

TEST(DocxChunk, StaysInTheFileUntilItIsEdited) {
    const TestFolder folder;
    const std::string path = folder / "saved.docx";
    // Paragraph 0 is "first", outside the chunk; paragraph 1 is "a page", which came out of it.
    // Just the second edit may replace the chunk in the saved body.
    for (const int32_t edited : {0, 1}) {
        const auto document = Read({{"document", P("first") + Chunk(1) + P("last")}, {"aFChunk1", kPage}});
        Paragraph(*document, edited).m_Chars.insertAt(0, {0, u'x'});
        document->m_bModified = true;
        // Taken after the edit, so that the reopened file is compared with what was on show when
        // it was saved.
        const std::string text = Outline(*document);
        SaveAsDispatch(*document, path);
        const std::string body = ReadXmlPart(OpcPackage(path), "word/document.xml");
        EXPECT_EQ(body.find(Chunk(1)) != body.npos, edited == 0) << body;
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        saved->m_pDocFilter->load(*saved, DocumentFilter::kAllPages);
        EXPECT_EQ(Outline(*saved), text);
    }
}

TEST(DocxChunk, StaysBeforeItsTableWhenItCannotBeShown) {
    const TestFolder folder;
    const std::string path = folder / "saved.docx",
                      table = "<w:tbl><w:tr><w:tc><w:p><w:r><w:t>a</w:t></w:r></w:p></w:tc></w:tr></w:tbl>",
                      control = "<w:sdt><w:sdtContent>" + Chunk(2) + table + "</w:sdtContent></w:sdt>";
    // The edit is in a paragraph before, in the table, and in the one after it.
    for (const int32_t edited : {0, 1, 2}) {
        const auto document =
            Read({{"document", P("1") + Chunk(1) + control + P("2") + Chunk(3) + table + P("3")},
                  {"aFChunk1", "{\\rtf1 a}"},
                  {"aFChunk2", "{\\rtf1 a}"},
                  {"aFChunk3", "{\\rtf1 a}"}});
        CLine* line = &Paragraph(*document, edited);
        // Paragraph 1 holds the anchor of the first table. Typing there would leave the table
        // untouched, so the edit goes into its first cell.
        if (CFrame* frame = line->m_Chars.begin()->getAnchoredFrame(document.get()))
            line = getCellFirstLine(*frame->getTable()->getFirstCell());
        line->m_Chars.insertAt(0, {0, u'x'});
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
        const std::string body = ReadXmlPart(OpcPackage(path), "word/document.xml");
        std::string order;
        // Each name includes the character that ends it, so "w:tbl>" does not match w:tblPr, nor
        // "w:sdt>" the w:sdtContent within.
        for (size_t at = 0; (at = body.find('<', at)) != body.npos; ++at)
            for (const std::string_view name : {"w:altChunk ", "w:tbl>", "w:sdt>", "/w:sdt>"})
                if (std::string_view(body).substr(at + 1).starts_with(name)) order += name;
        EXPECT_EQ(order, "w:altChunk w:sdt>w:altChunk w:tbl>/w:sdt>w:altChunk w:tbl>") << edited << body;
    }
}

}  // namespace
}  // namespace kx
