/*
 * Matches the characters of one text part with positions in the whole text of the file, once, in
 * the constructor. The walk starts afresh at every place mark and goes on while agree() accepts
 * both characters, with detours for field instructions and row ends; what follows a mismatch has
 * no place until the next mark. This fills a table from document to file and two lists of flags
 * for the other direction, which the queries then only read.
 */
#include "engine/office/doc/update/file_places.h"

#include <algorithm>

#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/doc/update/part_runs.h"

namespace kx::doc {

FilePlaces::FilePlaces(const DocFile& file, TextPart part, const PartText& text)
    : m_file(file), m_source(file.textOf({0, UINT32_MAX})), m_part(part), m_text(text) {
    findPlaces();
}

// From a place on the text is that of the file, as long as the characters agree. Capitals and symbols may
// stand for others, but one for one.
void FilePlaces::findPlaces() {
    m_places.assign(m_text.end(), {});
    m_isInDocument.assign(m_source.size(), false);
    // One longer than the text, as isShared() also looks at the character behind its stretch,
    // which may be the end of the file.
    m_isShared.assign(m_source.size() + 1, false);
    const std::vector<std::pair<Cp, Cp>>& places = m_text.places();
    for (size_t index = 0; index < places.size(); ++index) {
        const auto [start, inFile] = places[index];
        const bool isLast = index + 1 == places.size();
        const Cp end = isLast ? m_text.end() : places[index + 1].first;
        // Marks at 0 and 5 for places 10 and 15 enclose 5 characters on both sides, so a differing
        // letter was replaced, not inserted. The last stretch has no second mark to measure by, so
        // its letters must be equal.
        const bool areAsMany = !isLast && end - start == places[index + 1].second - inFile;
        for (Cp cp = start, place = inFile; cp < end; ++cp, ++place) {
            // The document's cell mark stays without a place, and the file's single mark goes to
            // the row end behind it.
            if (cp + 1 < end && endsCellAtRowEnd(cp, place)) ++cp;
            if (!agree(cp, place, areAsMany, cp > start) && !skipInstruction({start, end}, cp, place)) break;
            m_places[cp] = place;
            // Must come before the next line: the flag is still unset on a first visit, so only a
            // second one makes the place shared.
            m_isShared[place] = m_isInDocument[place];
            m_isInDocument[place] = true;
        }
    }
}

// Moves both from within the instruction of a field to its separator. The file may have other switches.
bool FilePlaces::skipInstruction(CpRange stretch, Cp& cp, Cp& inFile) const {
    // The 0 ends the array as a string for the searches below.
    constexpr char16_t kMarks[] = {chFieldBegin, chFieldSeparator, chFieldEnd, chParagraph, chCell, 0};
    const std::u16string_view text =
        std::u16string_view(m_text.text()).substr(stretch.start, stretch.end - stretch.start);
    const size_t before = text.substr(0, cp - stretch.start).find_last_of(kMarks);
    if (before == text.npos || text[before] != chFieldBegin) return false;
    const size_t end = text.find_first_of(kMarks, cp - stretch.start),
                 endInFile = m_source.find_first_of(kMarks, inFile);
    if (end == text.npos || text[end] != chFieldSeparator) return false;
    if (endInFile == text.npos || m_source[endInFile] != chFieldSeparator) return false;
    // With separators at 105 and 209, cp 105 and inFile 205 become 105 and 209. Neither is touched
    // on failure.
    cp = stretch.start + static_cast<Cp>(end);
    inFile = static_cast<Cp>(endInFile);
    return true;
}

bool FilePlaces::endsCellAtRowEnd(Cp cp, Cp inFile) const {
    const auto isLastMark = [&] {
        return !EndsRow(PapxAt(m_text, cp)) && EndsRow(PapxAt(m_text, cp + 1)) &&
               m_file.findParagraph({inFile, inFile + 1}).pap.fTtp;
    };
    return m_text.text()[cp] == chCell && m_text.text()[cp + 1] == chCell && inFile > 0 &&
           inFile < m_source.size() && m_source[inFile] == chCell && !IsParagraphMark(m_source[inFile - 1]) &&
           isLastMark();
}

bool FilePlaces::agree(Cp cp, Cp inFile, bool mayDiffer, bool isBehindOther) const {
    if (inFile >= m_source.size()) return false;
    const char16_t code = m_text.text()[cp], other = m_source[inFile];
    if (!IsParagraphMark(code)) return code == other || (mayDiffer && code >= u' ' && other >= u' ');
    if (!IsParagraphMark(other)) return false;
    // Behind another mark, an empty cell and a row end look alike, so their properties must
    // decide. The first character of a stretch is exempt, and there inFile may be 0.
    if (!isBehindOther || !IsParagraphMark(m_source[inFile - 1])) return true;
    const Pap pap = m_file.findParagraph({inFile, inFile + 1}).pap;
    return EndsRow(PapxAt(m_text, cp)) == (pap.fTtp || pap.fInnerTtp);
}

std::optional<Cp> FilePlaces::placeOf(Cp cp) const {
    return cp < m_places.size() ? m_places[cp] : std::nullopt;
}

bool FilePlaces::isOfDocumentAlone(Cp cp) const {
    return cp < m_places.size() && m_text.text()[cp] == chShape && !m_places[cp] &&
           (ShapeAt(m_text, cp) & kFramedText);
}

bool FilePlaces::isMissingCellMark(Cp cp) const {
    if (cp == 0 || cp >= m_places.size() || m_text.text()[cp] != chCell || m_places[cp]) return false;
    const std::optional<Cp> before = placeOf(cp - 1), after = placeOf(cp + 1);
    return before && after && *before + 1 == *after;
}

std::optional<Cp> FilePlaces::placeFrom(Cp cp) const {
    while (isOfDocumentAlone(cp)) ++cp;
    return placeOf(cp);
}

std::optional<Cp> FilePlaces::placeBehind(Cp cp) const {
    while (cp > 0 && isOfDocumentAlone(cp - 1)) --cp;
    // What some files have there is a section without any text.
    const bool startsFile = m_part == TextPart::main && m_file.sections.front().end > 0;
    // Places count through the whole text of the file, so 0 is the start of the main text alone.
    if (cp == 0) return startsFile ? std::optional<Cp>(0) : std::nullopt;
    const std::optional<Cp> before = placeOf(cp - 1);
    return before ? std::optional(*before + 1) : std::nullopt;
}

bool FilePlaces::isShared(CpRange inFile) const {
    // Takes in a neighbour on either side, so that {5, 5}, an insertion, still tests 4 and 5.
    const Cp before = inFile.start - (inFile.start > 0);
    return std::find(m_isShared.begin() + before, m_isShared.begin() + inFile.end + 1, true) !=
           m_isShared.begin() + inFile.end + 1;
}

bool FilePlaces::isUnknown(CpRange inFile) const {
    const auto first = m_isInDocument.begin() + inFile.start, end = m_isInDocument.begin() + inFile.end;
    return std::find(first, end, true) == end;
}

}  // namespace kx::doc
