/*
 * Turns the comments part into records that hold a cell, an author and runs of formatted text.
 * Comments name their author by index, so the authors have to be read before them. Run properties
 * gather in m_run until the text of the run ends and takes them along.
 */
#include "engine/ooxml/xlsx_reader/comments_part.h"

#include <utility>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"

namespace kx::xlsx {

namespace {

constexpr intptr_t kWithinComment = 1;

void ReadRunProperty(std::string_view name, const AttributeReader& attributes, sheet::CellCommentRun& run) {
    if (name == "rFont") run.fontName = Utf8ToEngineString(attributes.text("val"));
    if (name == "sz") run.size = attributes.real("val");
    if (name == "color") run.color = attributes.number("indexed");
    if (name == "family") run.family = attributes.number("val");
    if (name == "charset") run.charset = attributes.number("val");
    if (name == "b") run.bold = attributes.flag("val").value_or(true);
}

}  // namespace

void CellCommentReader::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "author") {
        event.wantEnd = true;
    } else if (name == "comment") {
        std::optional<sheet::xlsCellRange> cells = ParseRangeName(attributes.text("ref"));
        event.skip = !cells;
        if (!cells) return;
        size_t author = attributes.number("authorId", 0).value_or(0);
        // A missing authorId means the first author, and an index past the list gives an empty
        // name.
        m_comments.push_back({cells->topLeft(), author < m_authors.size() ? m_authors[author] : RefString()});
        // Elements inside the comment inherit this mark; it tells the end of a "t" that back() has
        // a record to add to.
        event.data1 = kWithinComment;
    } else if (name == "rPh" || name == "AlternateContent" || name == "extLst") {
        event.skip = true;
    } else if (name == "i" || name == "u" || name == "strike") {
        // An element without val counts as set, but val="none", as an underline may have, does
        // not.
        m_hasOtherLooks |= attributes.flag("val").value_or(attributes.text("val") != "none");
    } else {
        ReadRunProperty(name, attributes, m_run);
    }
}

void CellCommentReader::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "author") m_authors.push_back(Utf8ToEngineString(event.text));
    if (name == "t" && event.data1 == kWithinComment) {
        m_run.text = Utf8ToEngineString(event.text);
        m_comments.back().runs.push_back(std::exchange(m_run, {}));
    }
}

}  // namespace kx::xlsx
