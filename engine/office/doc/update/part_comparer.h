// Compares one part of an edited text, such as all footnotes, with what it was when it was read.
//
//   part_match.h    which characters are still there
//   file_places.h   where the file has those
//   new_formats.h   the modifiers for what is new, or looks different
#pragma once

#include "engine/office/doc/update/file_places.h"
#include "engine/office/doc/update/new_formats.h"
#include "engine/office/doc/update/part_match.h"
#include "engine/office/doc/update/text_changes.h"

namespace kx::doc {

class PartComparer {
public:
    PartComparer(const DocFile& file, TextPart part, const PartText& former, const PartText& present,
                 const WrittenStyles& newStyles);

    // Adds what has changed. False when that cannot be found in the file, or brings what is more than its
    // characters: notes, comments and sections.
    bool findChanges(std::vector<TextChange>& changes) const;

    // Whether both are between the same characters, as far as these are still there.
    bool isSamePlace(Cp former, Cp present) const { return m_match.isSamePlace(former, present); }
    // The same for where a stretch of the text begins or ends: new text behind that is on another side of it.
    bool isSameEdge(Cp former, Cp present) const {
        return isSamePlace(former, present) && !m_match.isNew(present);
    }
    // Where the file has this character of the former text.
    std::optional<Cp> placeOf(Cp former) const { return m_places.placeOf(former); }
    TextPlace placeOfPresent(Cp present, bool isBehind) const;

private:
    bool add(CpRange former, CpRange present, std::vector<TextChange>& changes) const;
    void joinParagraph(CpRange& former, CpRange& present) const;
    std::optional<TextChange> placeChange(CpRange former, CpRange present) const;
    std::optional<TextChange> placeInsertion(Cp former, CpRange present) const;
    std::optional<TextChange> placeReplacement(CpRange former, CpRange present) const;
    std::optional<Cp> placeOfEnd(CpRange former, std::optional<Cp> start) const;
    bool precedesFrame(CpRange former, CpRange present) const;
    TextChange changeOf(CpRange range, bool isBehind) const;
    bool losesNothing(const TextChange& change) const;

    bool addCharacter(Cp present, CpRange gone, std::vector<NewRun>& runs) const;
    void addUnknown(Cp present, CpRange gone, std::vector<NewRun>& runs) const;
    bool leavesFrameBehind(Cp former, Cp present) const;
    // False when the file does not tell where that is.
    bool addFramedText(Cp present, CpRange gone, TextChange& change) const;
    std::optional<Cp> keptPlace(Cp present, CpRange gone) const;
    std::optional<NewRun> markBeforeBreak(Cp former, Cp present) const;
    bool precedesNewItem(Cp former, Cp present) const;
    bool endsPageBeforeTable(Cp table) const;
    bool isNewPageBreak(Cp cp) const;
    bool isReplacedByPageStart(Cp pageBreak) const;
    // Whether the paragraph that ends there begins a page in place of a new break.
    bool startsNewPage(Cp mark) const;

    const DocFile& m_file;
    const std::u16string_view m_source;
    const TextPart m_part;
    const PartText& m_former;
    const PartText& m_present;
    const PartMatch m_match;
    const FilePlaces m_places;
    const NewFormats m_formats;
    ByteWriter m_fieldBytes;
    Plex m_fields;  // of the present text
};

}  // namespace kx::doc
