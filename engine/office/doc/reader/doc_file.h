// An open DOC file: its text, the structures of its table stream, and the properties at each position of the
// text.
#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "engine/office/doc/reader/doc_reader.h"
#include "engine/office/doc/records/document_props.h"
#include "engine/office/doc/records/field_plex.h"
#include "engine/office/doc/records/pieces.h"
#include "engine/office/doc/records/property_pages.h"
#include "engine/office/doc/records/section_props.h"
#include "engine/office/doc/records/style_sheet.h"
#include "engine/office/doc/records/table_props.h"
#include "engine/office/storage/compound_stream_picture.h"

namespace kx::doc {

// A page or column break ends a paragraph too.
struct ParagraphRun {
    CpRange range;  // with its mark
    char16_t mark;  // 0 where the text ends without one
    Pap pap;

    Cp textEnd() const { return mark == 0 ? range.end : range.end - 1; }
};

struct CharacterRun {
    Cp end;
    Chp chp;
};

struct SectionEntry {
    Cp end;
    Sep sep;
};

// What the file has for some characters: modifiers of their own, and of their piece of the text.
struct CharacterModifiers {
    Cp end;
    Grpprl own;
    Grpprl ofPiece;
};

// The style of a paragraph, and its modifiers in the order in which they hold.
struct Papx {
    uint16_t istd = 0;
    Grpprl own;
    HeapBlock huge;        // those that fit no page
    HeapBlock tableProps;  // those for the versions after 1997
    Grpprl ofPiece;
};

class DocFile : public DocReader {
public:
    // Throws as DocReader does, and DamagedData.
    explicit DocFile(std::shared_ptr<CStream> file);

    // Ranges are limited to the text that exists in the file.
    CpRange rangeOf(TextPart part) const;
    std::u16string_view textOf(CpRange range) const;

    // The first paragraph of a range, which must not be empty.
    ParagraphRun findParagraph(CpRange range) const;
    // The row properties, from the paragraph that ends the row.
    Tap buildTap(const ParagraphRun& rowEnd) const;
    // The run that begins at this character, in a paragraph with this style.
    CharacterRun findChpxRun(Cp cp, uint16_t istd) const;

    // The modifiers of the character and of the paragraph that it ends, exactly as the file has them, for
    // copying. findParagraphEnd returns nothing for a character that ends no paragraph.
    CharacterModifiers findCharacterModifiers(Cp cp) const;
    std::optional<Papx> findParagraphEnd(Cp cp) const;

    // The numbers of all embedded objects.
    std::vector<uint32_t> objectNumbers() const;
    // Returns the index of the storage with this embedded object among the entries of the file.
    std::optional<size_t> findObject(uint32_t number) const;

    Dop dop;
    ListTables lists;
    StyleSheet styles;
    std::vector<SectionEntry> sections;  // one at least
    std::map<Cp, FieldRecord> fields;
    std::vector<TableString> changeAuthors;  // of tracked changes
    CompoundStreamPictures pictures;

private:
    void readSections();
    Papx findPapxRun(Cp mark) const;

    PieceTable m_pieces;
    PropertyPages m_chpxPages;
    PropertyPages m_papxPages;
};

}  // namespace kx::doc
