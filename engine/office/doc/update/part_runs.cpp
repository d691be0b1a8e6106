#include "engine/office/doc/update/part_runs.h"

#include <algorithm>

#include "engine/office/doc/update/carry_changes.h"

namespace kx::doc {

bool IsParagraphMark(char16_t code) {
    return code == chCell || (code >= chPageBreak && code <= chColumnBreak);
}

bool HasTextBefore(std::u16string_view text, Cp end) {
    Cp start = end;
    while (start > 0 && !IsParagraphMark(text[start - 1])) --start;
    return TakesRoom(text.substr(start, end - start));
}

const PartText::Run& RunAt(const std::vector<PartText::Run>& runs, Cp cp) {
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
