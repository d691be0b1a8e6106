/*
 * Looks up which run of a part covers a character and reads the modifiers there, and tells from
 * the characters alone where paragraphs and field instructions are. The lookups by position go
 * through RunAt(), and the questions about paragraphs take bytes as PapxAt() gives them, with the
 * style index first.
 */
#include "engine/office/doc/update/part_runs.h"

#include <algorithm>
#include <utility>

#include "engine/office/doc/update/carry_changes.h"

namespace kx::doc {

bool IsParagraphMark(char16_t code) {
    // The range takes in the plain paragraph mark, which lies between the two breaks.
    return code == chCell || (code >= chPageBreak && code <= chColumnBreak);
}

bool HasTextBefore(std::u16string_view text, Cp end) {
    Cp start = end;
    while (start > 0 && !IsParagraphMark(text[start - 1])) --start;
    return TakesRoom(text.substr(start, end - start));
}

bool IsInInstruction(std::u16string_view text, Cp cp) {
    constexpr Cp kLongest = 1000;
    int closed = 0;  // fields between here and the character
    bool isInResult = false;
    for (Cp at = cp; at > 0 && cp - at < kLongest && !IsParagraphMark(text[at - 1]); --at) {
        const char16_t code = text[at - 1];
        if (code == chFieldEnd) ++closed;
        if (code == chFieldSeparator && closed == 0) isInResult = true;
        if (code != chFieldBegin) continue;
        // A field start with no closed field left to pair it with encloses the character. Without
        // a separator on the way, the character is in the instruction; with one it is in the
        // result, and the search goes on for a field further out.
        if (closed == 0 && !std::exchange(isInResult, false)) return true;
        closed = std::max(closed - 1, 0);
    }
    return false;
}

const PartText::Run& RunAt(const std::vector<PartText::Run>& runs, Cp cp) {
    // The end is not part of a run: with ends at 5 and 9, character 5 is in the second. cp has to
    // be before the last end, or there is no run to refer to.
    return *std::ranges::partition_point(runs, [cp](const PartText::Run& run) { return run.end <= cp; });
}

Grpprl ChpxAt(const PartText& part, Cp cp) { return RunAt(part.characterRuns(), cp).properties; }

uint32_t ShapeAt(const PartText& part, Cp cp) { return PicLocationOf(ChpxAt(part, cp)).value_or(0); }

Grpprl PapxAt(const PartText& part, Cp cp) {
    const PartText::Run& run = RunAt(part.paragraphRuns(), cp);
    return run.end == cp + 1 ? Grpprl(run.properties) : Grpprl();
}

uint16_t StyleAt(const PartText& part, Cp cp) {
    return ByteReader(RunAt(part.paragraphRuns(), cp).properties).u16();
}

// ---- Of a paragraph

bool HasModifier(Grpprl papx, SprmCode code) {
    // Needs the style index in front, so an empty papx must not come here.
    const std::vector<Modifier> modifiers = SplitModifiers(papx.subspan(sizeof(uint16_t)));
    return std::ranges::count(modifiers, code, &Modifier::code) != 0;
}

bool EndsRow(Grpprl papx) {
    bool endsRow = false;
    if (papx.empty()) return false;
    ForEachSprm(papx.subspan(sizeof(uint16_t)),
                [&](const Sprm& sprm) { endsRow |= sprm.code == sprmPFTtp || sprm.code == sprmPFInnerTtp; });
    return endsRow;
}

bool IsPlaced(Grpprl papx) { return EndsRow(papx) || HasModifier(papx, sprmPPc); }

// Whether both have the same of these modifiers.
static bool AgreeOn(std::initializer_list<SprmCode> codes, Grpprl a, Grpprl b) {
    const auto valuesOf = [&](Grpprl papx) {
        PropertyBuffer values;
        // The values are joined in the order they are stored, and a modifier missing on both sides
        // counts as agreement.
        for (const Modifier& modifier : SplitModifiers(papx.subspan(sizeof(uint16_t))))
            if (std::ranges::count(codes, modifier.code) != 0) values.append(modifier.bytes);
        return values;
    };
    return std::ranges::equal(valuesOf(a).data(), valuesOf(b).data());
}

bool HaveSameList(Grpprl a, Grpprl b) { return AgreeOn({sprmPIlfo, sprmPIlvl}, a, b); }

bool HaveSamePlace(Grpprl a, Grpprl b) {
    return AgreeOn(
        {sprmPPc, sprmPDxaAbs, sprmPDyaAbs, sprmTPc, sprmTDxaAbs, sprmTDyaAbs, sprmTJc90, sprmTFBiDi}, a, b);
}

}  // namespace kx::doc
