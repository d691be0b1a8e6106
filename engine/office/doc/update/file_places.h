// Where the file has the characters of a text that was read from it.
#pragma once

#include <optional>
#include <vector>

#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/part_text.h"

namespace kx::doc {

class FilePlaces {
public:
    // The text has marks for its places (PartText::markPlace).
    FilePlaces(const DocFile& file, TextPart part, const PartText& text);

    std::optional<Cp> placeOf(Cp cp) const;
    // The place before a character, and that behind the one in front of it. What the file has between the two
    // is not in the document.
    std::optional<Cp> placeFrom(Cp cp) const;
    std::optional<Cp> placeBehind(Cp cp) const;
    // A framed paragraph is anchored at a sign that the file does not have.
    bool isOfDocumentAlone(Cp cp) const;
    // Some programs write text behind the mark of a row's last cell, and nothing but the row's end behind
    // that.
    bool isMissingCellMark(Cp cp) const;

    // ---- Of stretches of the file

    // A header that is read for several sections is no longer the same for all once it is changed.
    bool isShared(CpRange inFile) const;
    bool isUnknown(CpRange inFile) const;

private:
    void findPlaces();
    bool endsCellAtRowEnd(Cp cp, Cp inFile) const;
    bool agree(Cp cp, Cp inFile, bool mayDiffer, bool isBehindOther) const;
    bool skipInstruction(CpRange stretch, Cp& cp, Cp& inFile) const;

    const DocFile& m_file;
    const std::u16string_view m_source;
    const TextPart m_part;
    const PartText& m_text;
    std::vector<std::optional<Cp>> m_places;
    std::vector<bool> m_isInDocument;  // the other way round
    std::vector<bool> m_isShared;      // in several places of the document
};

}  // namespace kx::doc
