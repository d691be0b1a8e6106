// Where the file has the paragraphs and tables of a document, and what the model made of each. A save takes
// over those that nobody has changed since (ooxml/writer/docx/kept_text.h).
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/ooxml/docx_reader/letter_kinds.h"
#include "engine/xwp/export/content_hash.h"

namespace kx {
class CLine;
class CLineList;
class CWpDocument;
struct CTextChar;
}  // namespace kx

namespace kx::docx {

class DocxNumbering;
class DocxStyleList;

// The format of a paragraph, as its lines name it.
struct ParagraphLook {
    ParagraphLook(const CLine& first, const CTextChar& mark);

    int32_t attribute;
    int32_t style;
    int32_t list;
    int32_t level;
    int32_t mark;       // as that of one that ends no page or column
    int32_t label = 0;  // 0 without one
    friend bool operator==(const ParagraphLook&, const ParagraphLook&) = default;
};

// The list of a paragraph.
struct ItemSource {
    int32_t list = 0;             // the w:numId; 0 for none
    bool isOfLastElement = true;  // else of one that has joined the last
};

// Places among the bytes of a part.
struct SourceRange {
    size_t start = 0;
    size_t end = 0;

    bool isEmpty() const { return start == end; }
    bool contains(size_t place) const { return start <= place && place < end; }
};

// Elements that follow each other and came to whole paragraphs of the model, where a table is a paragraph
// too. Mostly it is one element.
struct SourceBlock : SourceRange {
    ParagraphLook look;  // of the first paragraph
    int32_t paragraphs;  // how many
    bool endsSection;
    ItemSource item;
    int32_t lead;      // the number of frames in its text that the file has in front of its paragraph
    size_t first = 0;  // their content (xwp/export/content_hash.h): of the first, and of all together
    size_t all = 0;
    // Marks in front of it that are outside of an element around it, such as a content control.
    std::vector<SourceRange> before = {};
    SourceRange sectionEnd = {};  // a paragraph behind it that only ends the section
};

struct SourceRun {
    size_t start;
    size_t properties;    // its w:rPr; 0 for none
    int32_t look;         // the index of an attribute that its text got
    LetterKinds letters;  // which ones got that
    int32_t details;      // the mark for what the attribute does not say of its look; 0 for none
};

struct SourcePart {
    std::vector<SourceBlock> blocks;  // in the order of their ends
    std::vector<SourceRun> runs;
    std::map<size_t, std::vector<TableHash>> tables;  // of those in the text, by the starts of their blocks
};

class SourceText {
public:
    virtual ~SourceText() = default;
    // Null for a document whose reader has none.
    static const SourceText* of(const CWpDocument& document);
    // Null for a part without paragraphs.
    const SourcePart* findPart(const std::string& name) const;

    virtual const DocxNumbering& numbering() const = 0;
    virtual const DocxStyleList& styles() const = 0;

    // The ids that the file has for what the text refers to, by those of the model.
    struct Ids {
        std::unordered_map<int32_t, int32_t> bookmarks;
        std::unordered_map<int32_t, int32_t> comments;  // by those of their fields
        std::unordered_map<int32_t, int32_t> footnotes;
        std::unordered_map<int32_t, int32_t> endnotes;
    };
    Ids ids;
    // For the marks of elements around and between blocks (office/word/file_marks.h): a place in the element.
    std::unordered_map<int32_t, size_t> placesOfMarks;
    // Attributes of a w:hyperlink that the model has no place for.
    struct LinkDetails {
        RefString target;  // with which the link has them
        std::vector<std::pair<const char*, std::string>> attributes;
    };
    std::unordered_map<int32_t, LinkDetails> links;  // by the ids of their fields
    // The part that a header or footer comes from, which may be read for several. Null for any other frame.
    struct FramePart {
        std::string name;
        SourcePart places;
    };
    const FramePart* findPartOfFrame(int32_t id) const {
        const auto found = m_partsOfFrames.find(id);
        return found == m_partsOfFrames.end() ? nullptr : &found->second;
    }

    // ---- For readers

    // `first` is the last but for the other lines of this block in its list.
    void addBlock(const std::string& part, SourceRange range, std::vector<SourceRange> before,
                  const CLine& first, ItemSource item, int32_t lead, bool endsSection);
    // What follows the last one only ends a section.
    void endSection(const std::string& part, SourceRange paragraph);
    size_t countBlocks(const std::string& part) { return m_parts[part].blocks.size(); }
    // Those from this one on came from one element, of which they show a part.
    void joinBlocks(const std::string& part, size_t first, SourceRange element);
    void addRun(const std::string& part, const SourceRun& run) { m_parts[part].runs.push_back(run); }
    // All that was read of this part since the last time is in a frame of its own.
    void addFrame(int32_t id, const std::string& part) {
        m_partsOfFrames[id] = {part, std::exchange(m_parts[part], {})};
    }
    // For a line that comes from no element of its own, or that no save can take over as it is.
    void forget(const CLine& line) { m_waiting.erase(&line); }
    // Lines that are about to join the document are as the file has them.
    void settle(const CWpDocument& document, const CLineList& lines);

private:
    struct Place {
        SourcePart* part;
        size_t index;
    };

    std::map<std::string, SourcePart> m_parts;
    std::unordered_map<int32_t, FramePart> m_partsOfFrames;
    std::unordered_map<const CLine*, Place> m_waiting;  // blocks without content, by their first lines
};

}  // namespace kx::docx
