// Each format has code of its own that reads and writes the properties of paragraphs: this fails where one
// has missed a property. (Notes: tests/note/properties_test.cpp; web pages lack most of them.)
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

#include "engine/office/word/paragraph_text.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/text/lookups.h"
#include "tests/docx/docx_document.h"
#include "tests/docx/outline.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// One row of the table below. change must give the same result when it is applied twice, because
// the test uses it once to set the property and once more to see whether it is still there.
struct Property {
    const char* name;
    void (*change)(CParaAttr& attr);
    bool isLost = false;  // these formats say it of the document or a section, or not at all
};

constexpr bool kIsLost = true;

// The rows also give the order of the paragraphs in the test document: row 0 changes the first
// paragraph, row 1 the second. Each value must differ from what a plain paragraph has.
constexpr Property kProperties[] = {
    {"align", [](CParaAttr& a) { a.align = ParaAlign::center; }},
    {"vertAlign", [](CParaAttr& a) { a.vertAlign = VertAlign::top; }},
    {"latinWordWrap", [](CParaAttr& a) { a.latinWordWrap = false; }, kIsLost},
    {"farWordWrap", [](CParaAttr& a) { a.farWordWrap = false; }},
    {"firstIndent", [](CParaAttr& a) { a.firstIndent = 340; }},
    {"leftIndent", [](CParaAttr& a) { a.leftIndent = 560; }},
    {"rightIndent", [](CParaAttr& a) { a.rightIndent = 780; }},
    {"lineRule", [](CParaAttr& a) { a.lineRule = LineRule::exact, a.lineValue = 400; }},
    {"spaceBefore", [](CParaAttr& a) { a.spaceBefore = 120; }},
    {"spaceAfter", [](CParaAttr& a) { a.spaceAfter = 140; }},
    {"automatic spaces",
     [](CParaAttr& a) {
         a.automaticBefore = a.automaticAfter = true;
         a.spaceBefore = a.spaceAfter = word::AutomaticSpacing(false);
     }},
    {"dropsSpaceBetween", [](CParaAttr& a) { a.dropsSpaceBetween = true; }},
    {"spaceWidth", [](CParaAttr& a) { a.spaceWidth = 20; }, kIsLost},
    {"tabs",
     [](CParaAttr& a) {
         // Without the clear, a second application would add to the tabs that were read back, and
         // they would seem lost. The stops lie at 900, 1800 and so on up to 12600.
         a.tabs.clear();
         for (int32_t i = 1; i <= 14; ++i) a.tabs.push_back({900 * i, '.', TabKind::decimal});
     }},
    {"defaultTab", [](CParaAttr& a) { a.defaultTab = 500; }, kIsLost},
    {"snapToGrid", [](CParaAttr& a) { a.snapToGrid = true; }, kIsLost},
    {"widowControl", [](CParaAttr& a) { a.widowControl = false; }},
    {"keepWithNext", [](CParaAttr& a) { a.keepWithNext = true; }},
    {"keepLinesTogether", [](CParaAttr& a) { a.keepLinesTogether = true; }},
    {"pageBreakBefore", [](CParaAttr& a) { a.pageBreakBefore = true; }},
    {"rightToLeft", [](CParaAttr& a) { a.rightToLeft = true; }},
    {"border", [](CParaAttr& a) { a.borderSides = kBorderTop, a.borderColor = 0x0000FF; }},
    {"padding",
     [](CParaAttr& a) {
         a.shadeColor = 0x00FF00;
         a.borderSpaceLeft = a.borderSpaceTop = 200;
     }},
    {"betweenLine",
     [](CParaAttr& a) {
         // The line between paragraphs has a flag of its own among the sides, set together with
         // the line.
         a.borderSides = kBorderTop | kBorderBetweenParagraphs;
         a.betweenLine = CBorderLine{.color = 0x0000FF, .width = 40};
     }},
    {"shading", [](CParaAttr& a) { a.shadeColor = 0x00FF00; }},
};

// Those of the record's bytes that hold something.
size_t CountOfValueBytes() {
    // The union keeps the constructor and destructor of CParaAttr from running, so the memory can
    // be filled with ones byte by byte and is never treated as a living object.
    union Record {
        CParaAttr attr;
        Record() { std::memset(static_cast<void*>(this), 1, sizeof(*this)); }
        ~Record() {}
    } record;
    // Sets the padding to 0 and leaves the bytes of members at 1. In a record of 8 bytes with 3 of
    // padding, the count would be 5.
    __builtin_clear_padding(&record);
    const auto* bytes = reinterpret_cast<const uint8_t*>(&record);
    return std::count(bytes, bytes + sizeof(record), 1);
}

// Gives each property a paragraph of its own, saves, reopens and applies the same change again. If
// the property was kept, the second change alters nothing.
TEST(ParagraphFormats, EveryFormatKeepsEveryProperty) {
    EXPECT_EQ(CountOfValueBytes(), 140u) << "a new property needs a row in kProperties";

    const TestFolder folder;
    for (const std::string format : {"docx", "doc"}) {
        std::string body;
        for (const Property& property : kProperties) body += P(property.name);
        const auto document = ReadDocx({{"document", body}});
        int32_t index = 0;
        for (const Property& property : kProperties) {
            CLine& line = Paragraph(*document, index++);
            // A copy, since the pool's entry may serve other paragraphs too. findOrAdd then gives
            // the index for the changed one.
            CParaAttr attr = document->m_ParaAttrPool.get(line.m_nParaAttr);
            property.change(attr);
            // Guards the table: a row whose value is already there would pass below without
            // testing anything.
            EXPECT_NE(attr, document->m_ParaAttrPool.get(line.m_nParaAttr)) << property.name;
            line.m_nParaAttr = document->m_ParaAttrPool.findOrAdd(attr);
        }
        // The lines were changed directly and not by an edit command, so the document is marked as
        // modified here.
        document->m_bModified = true;
        const std::string path = folder / ("saved." + format);
        SaveAsDispatch(*document, path);

        const auto saved = DocumentOpenByType(path, ClassifyDocumentPath(path), "");
        saved->m_pDocFilter->load(*saved, DocumentFilter::kAllPages);
        index = 0;
        for (const Property& property : kProperties) {
            const CParaAttr& attr = FormatOf(*saved, index++);
            CParaAttr changed = attr;
            property.change(changed);
            // For spaceBefore, a paragraph that comes back with 120 stays equal, while one with 0
            // becomes 120 and differs. Rows marked as lost must differ, so the test also fails
            // once a format starts to keep one of them.
            EXPECT_EQ(changed != attr, property.isLost) << property.name << " in " << format;
        }
    }
}

}  // namespace
}  // namespace kx
