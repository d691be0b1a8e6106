/*
 * Merges lists of modifiers without decoding most of their operands. SplitModifiers cuts a list
 * into pieces that keep their raw bytes, and PropertyOf maps the code of each to the property it
 * sets, so that old and new forms of one setting count as the same. The other functions pick
 * pieces by that property and append their bytes unaltered. CarryChanges is the main user: it
 * finds the properties in which two lists from the document differ, and replaces just those in the
 * list from the file.
 */
#include "engine/office/doc/update/carry_changes.h"

#include <algorithm>
#include <set>

namespace kx::doc {

std::vector<Modifier> SplitModifiers(Grpprl list) {
    std::vector<Modifier> all;
    ByteReader rest(list);
    // NextSprm moves `rest` past one modifier, so the bytes from `start` to the new position are
    // its code and operand. The loop ends at the first one that cannot be read, and what follows
    // it is left out.
    for (size_t start = 0; const std::optional<Sprm> sprm = NextSprm(rest); start = rest.position())
        all.push_back({sprm->code, list.subspan(start, rest.position() - start)});
    return all;
}

PropertyBuffer ModifiersOfGroup(Grpprl list, Sprm::Group group) {
    PropertyBuffer ofGroup;
    for (const Modifier& modifier : SplitModifiers(list)) {
        const Sprm::Group own = Sprm{modifier.code}.group();
        // This goes one way: a request for paragraphs also gives the modifiers of rows, but a
        // request for the table group gives no modifiers of paragraphs.
        const bool isOfRow = own == Sprm::Group::table && group == Sprm::Group::paragraph;
        if (own == group || isOfRow) ofGroup.append(modifier.bytes);
    }
    return ofGroup;
}

std::optional<uint32_t> PicLocationOf(Grpprl chpx) {
    std::optional<uint32_t> location;
    ForEachSprm(chpx, [&](Sprm sprm) {
        // Each match overwrites the one before it, so the last in the list counts. Without a match
        // the result stays empty.
        if (sprm.code == sprmCPicLocation) location = sprm.operand.u32();
    });
    return location;
}

namespace {

// Several modifiers can set one property. The later ones are those of newer versions.
constexpr std::pair<SprmCode, SprmCode> kOtherForms[] = {
    {sprmCFDStrike, sprmCFStrike},
    {sprmCHpsInc, sprmCHps},
    {sprmCHpsNew50, sprmCHps},
    {sprmCHpsInc1, sprmCHps},
    {sprmCHpsPosAdj, sprmCHpsPos},
    {sprmCIco, sprmCCv},
    {sprmCShd80, sprmCShd},
    {sprmCHighlight, sprmCShd},
    {sprmPJc80, sprmPJc},
    {sprmPDxaLeft80, sprmPDxaLeft},
    {sprmPNest80, sprmPDxaLeft},
    {sprmPDxaLeft180, sprmPDxaLeft1},
    {sprmPDxaRight80, sprmPDxaRight},
    {sprmPDxcLeft, sprmPDxaLeft},
    {sprmPDxcLeft1, sprmPDxaLeft1},
    {sprmPDxcRight, sprmPDxaRight},
    {sprmPFDyaBeforeAuto, sprmPDyaBefore},
    {sprmPFDyaAfterAuto, sprmPDyaAfter},
    {sprmPChgTabs, sprmPChgTabsPapx},
    {sprmPShd80, sprmPShd},
    {sprmPBrcTop80, sprmPBrcTop},
    {sprmPBrcLeft80, sprmPBrcLeft},
    {sprmPBrcBottom80, sprmPBrcBottom},
    {sprmPBrcRight80, sprmPBrcRight},
    {sprmPBrcBetween80, sprmPBrcBetween},
    // A frame is one property.
    {sprmPDxaAbs, sprmPPc},
    {sprmPDyaAbs, sprmPPc},
    {sprmPDxaWidth, sprmPPc},
    {sprmPWHeightAbs, sprmPPc},
    {sprmPDxaFromText, sprmPPc},
    {sprmPDyaFromText, sprmPPc},
    {sprmPWr, sprmPPc},
    {sprmTJc90, sprmTJc},
    {sprmTFCantSplit90, sprmTFCantSplit},
    {sprmTDxaAbs, sprmTPc},
    {sprmTDyaAbs, sprmTPc},
};
// All else that a row has depends on its cells.
constexpr SprmCode kOfWholeRow[] = {sprmTPc,
                                    sprmTDxaFromText,
                                    sprmTDyaFromText,
                                    sprmTDxaFromTextRight,
                                    sprmTDyaFromTextBottom,
                                    sprmTJc,
                                    sprmTFBiDi,
                                    sprmTIstd,
                                    sprmTTlp,
                                    sprmTFNoAllowOverlap,
                                    sprmTDyaRowHeight,
                                    sprmTFCantSplit,
                                    sprmTTableHeader,
                                    sprmTFAutofit};

SprmCode PropertyOf(const Modifier& modifier) {
    // The table is searched once and the result is not looked up again, so the second code of a
    // pair must never be the first of another.
    const auto other = std::ranges::find(kOtherForms, modifier.code, &std::pair<SprmCode, SprmCode>::first);
    const SprmCode property = other == std::end(kOtherForms) ? modifier.code : other->second;
    // A row modifier outside kOfWholeRow counts as sprmTDefTable, so a change to one cell replaces
    // all that the file says of the cells. sprmTJc90 first becomes sprmTJc, which is in the list,
    // and so stays a property of its own.
    const bool isOfCells =
        Sprm{property}.group() == Sprm::Group::table && std::ranges::count(kOfWholeRow, property) == 0;
    return isOfCells ? sprmTDefTable : property;
}

std::set<SprmCode> FindChanged(const std::vector<Modifier>& former, const std::vector<Modifier>& present) {
    std::set<SprmCode> changed;
    // Looks for an equal code with equal bytes anywhere in the other list, so order and repetition
    // make no difference.
    const auto addMissing = [&](const std::vector<Modifier>& from, const std::vector<Modifier>& in) {
        for (const Modifier& each : from)
            if (std::ranges::none_of(in, [&](const Modifier& other) {
                    return other.code == each.code && std::ranges::equal(other.bytes, each.bytes);
                }))
                changed.insert(PropertyOf(each));
    };
    // Both directions are needed: the first finds what was removed or had another value, the
    // second what was added.
    addMissing(former, present);
    addMissing(present, former);
    return changed;
}

}  // namespace

PropertyBuffer UnknownModifiers(Grpprl papx) {
    constexpr SprmCode kKnown[] = {sprmPJc,
                                   sprmPFBiDi,
                                   sprmPChgTabsPapx,
                                   sprmPDxaLeft,
                                   sprmPDxaLeft1,
                                   sprmPDxaRight,
                                   sprmPDyaBefore,
                                   sprmPDyaAfter,
                                   sprmPDyaLine,
                                   sprmPFKeep,
                                   sprmPShd,
                                   sprmPFKeepFollow,
                                   sprmPBrcTop,
                                   sprmPBrcLeft,
                                   sprmPBrcBottom,
                                   sprmPBrcRight,
                                   sprmPBrcBetween,
                                   sprmPIlfo,
                                   sprmPWAlignFont,
                                   sprmPFWordWrap,
                                   sprmPFWidowControl,
                                   sprmPFUsePgsuSettings,
                                   sprmPIlvl,
                                   sprmPFPageBreakBefore};
    PropertyBuffer unknown;
    // The comparison is by property, so sprmPJc80 counts as known through sprmPJc although kKnown
    // does not have it.
    for (const Modifier& modifier : SplitModifiers(papx))
        if (std::ranges::count(kKnown, PropertyOf(modifier)) == 0) unknown.append(modifier.bytes);
    return unknown;
}

PropertyBuffer WithPlaceOf(Grpprl other, Grpprl list) {
    // Through PropertyOf, sprmPPc stands for the whole frame and sprmTPc also for sprmTDxaAbs and
    // sprmTDyaAbs.
    constexpr SprmCode kOfPlace[] = {sprmPPc, sprmTPc, sprmTJc, sprmTFBiDi};
    const auto isOfPlace = [&](const Modifier& modifier) {
        return std::ranges::count(kOfPlace, PropertyOf(modifier)) != 0;
    };
    PropertyBuffer changed;
    for (const Modifier& modifier : SplitModifiers(list))
        if (!isOfPlace(modifier)) changed.append(modifier.bytes);
    // A place that `other` does not state is missing from the result too, as the one in `list` was
    // dropped above.
    for (const Modifier& modifier : SplitModifiers(other))
        if (isOfPlace(modifier)) changed.append(modifier.bytes);
    return changed;
}

PropertyBuffer CarryChanges(Grpprl inFile, Grpprl former, Grpprl present) {
    const std::vector<Modifier> now = SplitModifiers(present);
    // If the file has sprmPJc80 and sprmPFKeep, and only sprmPJc differs between `former` and
    // `present`, then sprmPJc80 is dropped, sprmPFKeep stays and the new sprmPJc comes last. If
    // `present` has no sprmPJc, nothing takes its place.
    const std::set<SprmCode> changed = FindChanged(SplitModifiers(former), now);
    PropertyBuffer carried;
    // What lies behind the style of some text tells how that differs from it.
    const auto addChanged = [&](bool isStyle) {
        for (const Modifier& modifier : now)
            if ((modifier.code == sprmCIstd) == isStyle && changed.contains(PropertyOf(modifier)))
                carried.append(modifier.bytes);
    };
    // A changed sprmCIstd goes ahead of what is kept from the file, and the other changes go
    // behind it.
    addChanged(true);
    for (const Modifier& modifier : SplitModifiers(inFile))
        if (!changed.contains(PropertyOf(modifier))) carried.append(modifier.bytes);
    addChanged(false);
    return carried;
}

}  // namespace kx::doc
