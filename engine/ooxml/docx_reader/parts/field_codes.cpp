/*
 * Finds the code of a field that may run over several paragraphs and tables, and returns its
 * markup and its instruction text. DocxFieldCodes::find keeps the text of one part and checks that
 * a field begins at the given place. CodeSearch then walks on from there, first through the rest
 * of that paragraph and then block by block, until the outermost field reaches its separator or
 * its end. A search that fails moves m_searchedTo forward, which limits later searches in the same
 * part.
 */
#include "engine/ooxml/docx_reader/parts/field_codes.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/xml/xml_source.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/package/part_text.h"

namespace kx::docx {

namespace {

using word::FieldSign;

// Reads a text from the first run of a field on.
class CodeSearch {
public:
    CodeSearch(std::string_view text, size_t start) : m_text(text), m_at(start) {}

    // Starts within a paragraph, whose remaining runs get a new w:p around them. The limit on the
    // markup is tested before each block, so the last block may still exceed it.
    bool run() {
        const std::optional<std::string_view> first = readRuns();
        if (!first) return false;
        addParagraph(*first);
        while (!m_hasEnded) {
            constexpr size_t kLongest = 1 << 20;
            if (m_found.markup.size() > kLongest || !readBlock()) return false;
        }
        m_found.end = m_at;
        return true;
    }
    size_t place() const { return m_at; }
    DocxFieldCode& found() { return m_found; }

private:
    XmlSource next() const { return XmlSource::RootOf(m_text.substr(m_at)); }
    // The place is a difference of pointers, so the element must be a view into m_text, not into a
    // copy.
    size_t placeOf(XmlSource element) const {
        return static_cast<size_t>(element.text.data() - m_text.data());
    }
    void addParagraph(std::string_view runs) { m_found.markup.append("<w:p>").append(runs).append("</w:p>"); }

    // Takes the next paragraph or table. Fails at the closing tag of the surrounding element, and
    // at a block with section properties. A table or an empty paragraph is taken as a whole, so
    // the code must not end inside it. Other paragraphs are read run by run, since the code may
    // end between two of them.
    bool readBlock() {
        const XmlSource block = next();
        const size_t start = placeOf(block);
        const bool endsSection = block.text.find("<w:sectPr") != block.text.npos;
        if (block.text.starts_with("</") || endsSection) return false;
        m_found.instruction += ' ';
        if (block.name() != "p" || block.content().empty()) {
            m_at = start + block.text.size();
            m_found.markup += block.text;
            return readWhole(block) && !m_hasEnded;
        }
        m_at = static_cast<size_t>(block.content().data() - m_text.data());
        if (const XmlSource properties = next(); properties.name() == "pPr")
            m_at = placeOf(properties) + properties.text.size();
        const std::optional<std::string_view> runs = readRuns();
        if (!runs) return false;
        // The code goes on, so the paragraph is kept complete with its properties; the last one
        // keeps only its runs.
        if (!m_hasEnded) return m_found.markup += block.text, true;
        m_found.lastParagraph = start;
        addParagraph(*runs);
        return true;
    }

    // The runs up to the end of the code, or else of the paragraph. Nothing if there is no such end.
    std::optional<std::string_view> readRuns() {
        // After the closing tag of a paragraph m_at is already behind it, so the next read begins
        // at the following block.
        const size_t start = m_at;
        while (!m_hasEnded) {
            const XmlSource run = next();
            const size_t end = placeOf(run);
            m_at = end + run.text.size();
            if (run.text.starts_with("</w:p>")) return m_text.substr(start, end - start);
            if (run.text.starts_with("</") || !readWhole(run)) return std::nullopt;
        }
        return m_text.substr(start, m_at - start);
    }

    // Whether all of the element is in the code.
    bool readWhole(XmlSource element) {
        // Any child that follows the end of the code gives false: a run with the separator and
        // then text cannot be split. Properties and objects are accepted without a look inside.
        return std::ranges::all_of(element.children(), [this](XmlSource child) {
            const std::string_view name = child.name();
            if (m_hasEnded) return false;
            if (name == "fldChar")
                readCharacter(child.attribute("w:fldCharType").value_or(""));
            else if (name == "instrText" || name == "t")
                m_found.instruction += child.characters();
            else
                return name.ends_with("Pr") || IsMoreThanText(name) || readWhole(child);
            return true;
        });
    }

    // The depth is raised before the test and lowered after it, so that both the begin and the end
    // of an inner field see depth 2 and are written into the instruction. For begin, begin, end,
    // separate the depths are 1, 2, 2 and 1: only the last one ends the code, and hasResult is
    // then true.
    void readCharacter(std::string_view type) {
        m_depth += type == "begin";
        const FieldSign sign = type == "begin"      ? FieldSign::begin
                               : type == "separate" ? FieldSign::separator
                                                    : FieldSign::end;
        m_hasEnded = m_depth <= 1 && sign != FieldSign::begin;
        m_found.hasResult = sign == FieldSign::separator;
        if (m_depth > 1) m_found.instruction += static_cast<char>(sign);
        m_depth -= type == "end";
    }

    std::string_view m_text;
    size_t m_at;
    DocxFieldCode m_found;
    int m_depth = 0;
    bool m_hasEnded = false;
};

bool BeginsField(XmlSource run) {
    for (const XmlSource& child : run.children())
        if (child.name() != "rPr") return child.name() == "fldChar";
    return false;
}

// What is in front of the first element that is no text has marks in the model, too.
std::string WithoutMarks(const std::string& blocks) {
    // The blocks have no common root, so they get one for the search and lose it again at the
    // return.
    std::string text = "<w:body>" + blocks + "</w:body>";
    for (const char* name : {"bookmarkStart", "bookmarkEnd", "commentRangeStart", "commentRangeEnd"})
        text = XmlSource{text}.withDescendants(name, [](XmlSource) { return std::string(); });
    return std::string(XmlSource{text}.content());
}

}  // namespace

bool IsMoreThanText(std::string_view name) {
    constexpr std::string_view kObjects[] = {
        "drawing", "pict", "object", "AlternateContent", "footnoteReference", "endnoteReference"};
    return std::ranges::count(kObjects, name) > 0;
}

std::optional<DocxFieldCode> DocxFieldCodes::find(const std::string& partName, size_t start) try {
    if (partName != m_partName) {
        m_text = ReadXmlPart(m_package, partName);
        m_partName = partName;
        m_searchedTo = 0;
    }
    // The test against the size comes before substr, which throws for a start beyond the end.
    if (start < m_searchedTo || start >= m_text.size() ||
        !BeginsField(XmlSource::RootOf(std::string_view(m_text).substr(start))))
        return std::nullopt;
    CodeSearch search(m_text, start);
    if (!search.run()) {
        m_searchedTo = search.place();
        return std::nullopt;
    }
    search.found().markup = WithoutMarks(search.found().markup);
    return std::move(search.found());
} catch (const DamagedData&) {
    NoteCaughtError("DOCX field");
    // From now on every start in this text is refused at once, until another part is loaded.
    m_searchedTo = m_text.size();
    return std::nullopt;
}

}  // namespace kx::docx
