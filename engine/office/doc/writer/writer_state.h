// The data that a save collects from the model before the streams are written.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "engine/common/stream/file.h"
#include "engine/office/crypto/office_codecs.h"
#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/doc/records/document_props.h"
#include "engine/office/doc/records/section_props.h"
#include "engine/office/doc/records/style_sheet.h"
#include "engine/office/doc/writer/drawings.h"
#include "engine/office/doc/writer/lists.h"
#include "engine/office/doc/writer/package_object.h"
#include "engine/office/doc/writer/part_text.h"
#include "engine/office/word/bookmark_names.h"
#include "engine/office/word/form_field.h"
#include "engine/xwp/export/sections.h"

namespace kx {
class CHyperlink;
struct CStyle;
}  // namespace kx
namespace kx::word {
struct ChangeAuthor;
struct CharacterStyle;
struct TrackedChange;
}  // namespace kx::word

namespace kx::doc {

struct SectionRecord {
    Cp start;
    Sep sep;
};

// For footnotes or endnotes.
struct NotePlexes {
    PlexBuilder references;
    PlexBuilder texts;
};

struct MarkedRange {
    CpRange range;
    std::u16string text;  // the name of a bookmark, or the text of a comment
    TextPart part = TextPart::main;
    uint32_t newShape = 0;  // in whose NewShapeText it is
};

struct MarkedComment : MarkedRange {
    const CHyperlink* source;  // has the author and date
};

// Where a field of the file ends in the main text, whose sections are counted from 0.
struct FieldEnd {
    size_t section;
    bool isBehindText;  // of that section
};

struct OpenComment {
    int32_t id;  // of its field
    MarkedComment comment;
};

// The text of a shape that has none in the file with the numbers.
struct NewShapeText {
    uint32_t shape;
    TextPart part;
    PartText text;
};

class DocWriterState {
public:
    // With numbers, the text is for the file that has them, and names everything by these.
    explicit DocWriterState(CWpDocument& source, const FileNumbers* numbers = nullptr);
    ~DocWriterState();

    PartText& operator[](TextPart part) { return m_parts[static_cast<size_t>(part)]; }
    const PartText& operator[](TextPart part) const { return m_parts[static_cast<size_t>(part)]; }
    // The index of a line's style in the file, to which it is added if necessary.
    uint16_t istdOf(int32_t styleId);
    // The styles that go on behind those. To be called when all text is written.
    void addNextStyles();
    // The style of this index, which paragraphs have without modifiers; null for the defaults of the format.
    const CStyle* styleAt(uint16_t istd) const;
    // The attribute with the numbers that its fonts have in the file.
    CCharAttr inFile(CCharAttr attr);
    // The modifiers of an attribute of the document's pool, in a paragraph of this style.
    Grpprl encodeRunChpx(int32_t attrIndex, uint16_t istd = 0);
    // The modifiers of a tracked insertion or deletion.
    PropertyBuffer encodeChange(const word::TrackedChange& change);
    PropRMark encodeAuthor(const word::ChangeAuthor& change);
    // Modifiers that are too large for a page are written to the stream "Data".
    void endParagraph(TextPart part, char16_t mark, Grpprl chpx, const PropertyBuffer& papx,
                      uint16_t istd = 0);

    // These functions return the position of the new data in the stream "Data". When an existing file is
    // updated, its data stay and the new ones follow them.
    uint32_t addFormField(const word::FormField& field, int32_t mark);
    uint32_t addInlinePicture(CFrame& picture);
    // An empty picture that keeps the room of a shape in the text.
    uint32_t addPlaceholder(const CFrame& shape);
    // A new spid, or the ShapeNumber for that file.
    uint32_t numberOf(const CFrame& shape, TextPart part);

    CWpDocument& document;
    const FileNumbers* const numbers;  // null for a file that is written anew
    const word::BookmarkNames bookmarkNames;
    DocumentText text;
    CFile data = CFile::temporary();
    std::optional<Rc4Codec> protection;  // when the document has a password
    Dop dop;
    WrittenStyles styles;
    ListWriter lists;
    FileLists fileLists;
    std::array<word::ListCounters, 2> noteLists;  // their items in endnotes and in footnotes
    DrawingWriter drawings;
    std::vector<SectionRecord> sections;
    PlexBuilder headerTexts;
    NotePlexes footnotes;
    NotePlexes endnotes;
    std::map<int32_t, MarkedRange> bookmarks;               // by their ids
    std::set<int32_t> openBookmarks;                        // in the text so far
    std::vector<std::u16string> changeAuthors{u"Unknown"};  // of tracked changes
    std::vector<int32_t> newFonts;                          // that the file with the numbers lacks
    std::vector<NewShapeText> newShapeTexts;
    uint32_t newShape = 0;                             // whose text is being written
    std::set<uint32_t> objects;                        // embedded ones of the source that the text still has
    std::map<uint32_t, PackageObject> packageObjects;  // by their numbers
    // In the order of their references, which are at the ends of their ranges.
    std::vector<MarkedComment> comments;
    std::vector<OpenComment> openComments;      // in the main text so far, with the cells of its tables
    std::multiset<int32_t> fieldEnds;           // the ids of fields that end further on there
    std::map<int32_t, FieldEnd> fileFieldEnds;  // by the ids of word::FileMarks
    // Comments found outside the main text, to be moved into it.
    std::vector<const CHyperlink*> displacedComments;
    PlexBuilder commentTexts;
    // What floats in boxes and notes, to be moved into the text that these are in.
    std::vector<CFrame*> displacedFrames;

private:
    uint16_t istdOf(const word::CharacterStyle& style);
    uint16_t addStyle(const CStyle& style);
    uint16_t ftcOf(int32_t fontId);

    std::array<PartText, kTextPartCount> m_parts;
    std::map<std::pair<int32_t, uint16_t>, PropertyBuffer> m_chpxByAttr;
    std::map<int32_t, uint16_t> m_istdByStyle;
    std::vector<int32_t> m_addedStyles;  // for paragraphs
    std::map<uint16_t, const CStyle*> m_styleByIstd;
};

}  // namespace kx::doc
