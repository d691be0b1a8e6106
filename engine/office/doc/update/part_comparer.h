// Compares one part of an edited text, such as all footnotes, with what it was when it was read.
#pragma once

#include "engine/common/text/text_match.h"
#include "engine/office/doc/update/text_changes.h"

namespace kx::doc {

class PartComparer {
public:
    PartComparer(const DocFile& file, TextPart part, const PartText& former, const PartText& present,
                 const WrittenStyles& newStyles);

    // Adds what has changed. False when that cannot be found in the file, or brings what is more than its
    // characters: notes, comments and sections.
    bool findChanges(std::vector<TextChange>& changes);

    // ---- Once the texts are compared

    // Whether both are between the same characters, as far as these are still there.
    bool isSamePlace(Cp former, Cp present) const;
    // Where the file has this character of the former text.
    std::optional<Cp> placeOf(Cp former) const;
    TextPlace placeOfPresent(Cp present, bool isBehind) const;

private:
    bool findMiddle();
    bool isBetweenStories(Cp present) const;
    std::optional<Cp> formerStoryEnd(Cp present) const;
    bool startsFormerStory(Cp former) const;
    void matchStories();
    void findPlaces();
    bool agree(Cp former, Cp inFile, bool mayDiffer, bool isBehindOther) const;
    bool skipInstruction(CpRange former, Cp& cp, Cp& inFile) const;
    void readFields();

    Cp formerOf(Cp present) const;
    bool isKept(Cp former, Cp present) const;
    bool isSame(Cp former, Cp present) const;
    bool areEqual(Cp former, Cp present) const;
    bool isOfDocumentAlone(Cp former) const;
    std::optional<Cp> placeFrom(Cp former) const;
    std::optional<Cp> placeBehind(Cp former) const;

    TextChange changeOf(CpRange range, bool isBehind) const;
    std::optional<TextChange> placeChange(CpRange former, CpRange present) const;
    bool isShared(CpRange range) const;
    void joinParagraph(CpRange& former, CpRange& present) const;
    bool add(CpRange former, CpRange present, std::vector<TextChange>& changes) const;
    std::optional<NewRun> markBeforeBreak(Cp former, Cp present) const;
    bool losesNothing(const TextChange& change) const;
    std::optional<Cp> keptPlace(Cp present, CpRange gone) const;
    void addUnknown(Cp present, CpRange gone, std::vector<NewRun>& runs) const;
    bool addCharacter(Cp present, CpRange gone, std::vector<NewRun>& runs) const;

    std::optional<Cp> findModel(Cp former) const;
    std::optional<Cp> findFormatModel(Cp former, Grpprl format) const;
    std::optional<Cp> findInPlace(Cp former, Grpprl format) const;
    template <typename Fits>
    std::optional<Cp> findMarkNear(Cp former, Fits fits) const;
    std::optional<Papx> formatInFile(Cp former) const;
    std::vector<uint8_t> changeLook(std::optional<Cp> model, Cp cp, bool isNew) const;
    Chp lookOf(uint16_t istd, Grpprl chpx) const;
    std::vector<uint8_t> changeFormat(std::optional<Cp> model, Grpprl present) const;
    bool endsPageBeforeTable(Cp table) const;
    uint16_t listOf(Grpprl papx) const;
    void leaveList(Grpprl present, std::vector<uint8_t>& papx) const;
    void leaveFrame(Grpprl present, std::vector<uint8_t>& papx) const;

    const DocFile& m_file;
    const std::u16string_view m_source;
    const TextPart m_part;
    const PartText& m_former;
    const PartText& m_present;
    const WrittenStyles& m_newStyles;         // that the user has brought into the file
    CpRange m_middle;                         // of the former text: without what is the same at both ends
    Cp m_end = 0;                             // of what has become of it
    std::vector<std::optional<Cp>> m_places;  // in the file, of the former text
    std::vector<bool> m_isInDocument;         // the other way round
    std::vector<bool> m_isShared;             // in several places of the document
    std::vector<MatchedItem> m_matches;       // of the middle of the present text, in the former
    ByteWriter m_fieldBytes;
    Plex m_fields;
};

}  // namespace kx::doc
