/*
 * Applies one modifier at a time to the format of a paragraph. Plain members are set through a
 * table of codes and the rest in a switch; a code that neither knows goes on to the frame, where
 * unknown ones are dropped. Some modifiers edit what earlier ones left, such as the tabs or the
 * left indent, so they must be applied in the order of their list.
 */
#include "engine/office/doc/records/paragraph_props.h"

#include <cstdlib>

#include "engine/office/doc/records/sprm_fields.h"

namespace kx::doc {

namespace {

// Two codes may share a member, such as sprmPDxaLeft80 and sprmPDxaLeft; the one that comes later
// in the list of modifiers then wins.
constexpr SprmField<Pap> kFields[] = {
    {sprmPFKeep, &Pap::fKeep},
    {sprmPFKeepFollow, &Pap::fKeepFollow},
    {sprmPFPageBreakBefore, &Pap::fPageBreakBefore},
    {sprmPFWidowControl, &Pap::fWidowControl},
    {sprmPFWordWrap, &Pap::fWordWrap},
    {sprmPFUsePgsuSettings, &Pap::fUsePgsuSettings},
    {sprmPFBiDi, &Pap::fBiDi},
    {sprmPWAlignFont, &Pap::wAlignFont},
    {sprmPDxaLeft80, &Pap::dxaLeft},
    {sprmPDxaLeft, &Pap::dxaLeft},
    {sprmPDxaRight80, &Pap::dxaRight},
    {sprmPDxaRight, &Pap::dxaRight},
    {sprmPDxaLeft180, &Pap::dxaLeft1},
    {sprmPDxaLeft1, &Pap::dxaLeft1},
    {sprmPDyaBefore, &Pap::dyaBefore},
    {sprmPDyaAfter, &Pap::dyaAfter},
    {sprmPFDyaBeforeAuto, &Pap::fDyaBeforeAuto},
    {sprmPFDyaAfterAuto, &Pap::fDyaAfterAuto},
    {sprmPFContextualSpacing, &Pap::fContextualSpacing},
    {sprmPIlvl, &Pap::ilvl},
    {sprmPFInTable, &Pap::fInTable},
    {sprmPItap, &Pap::itap},
    {sprmPFTtp, &Pap::fTtp},
    {sprmPFInnerTtp, &Pap::fInnerTtp},
    {sprmPFInnerTableCell, &Pap::fInnerTableCell},
};

constexpr SprmField<ParagraphFrame> kFrameFields[] = {
    {sprmPDxaAbs, &ParagraphFrame::dxaAbs},           {sprmPDyaAbs, &ParagraphFrame::dyaAbs},
    {sprmPDxaWidth, &ParagraphFrame::dxaWidth},       {sprmPDxaFromText, &ParagraphFrame::dxaFromText},
    {sprmPDyaFromText, &ParagraphFrame::dyaFromText}, {sprmPWr, &ParagraphFrame::wr},
};

constexpr size_t kMostTabs = 64;

// The operand has the tab stops to delete, each with a tolerance in sprmPChgTabs, and those to add.
void ChangeTabs(std::vector<TabDescriptor>& tabs, ByteReader operand, bool hasTolerances) {
    const size_t deletedSize = operand.u8() * sizeof(int16_t);
    // Both parts have the same number of 16-bit values, so the two readers advance in step.
    // Without tolerances the second one is empty and is not read.
    ByteReader deleted = operand.part(deletedSize),
               tolerances = operand.part(hasTolerances ? deletedSize : 0);
    while (!deleted.atEnd()) {
        // A tolerance of 0 deletes an exact match only. Position 720 with a tolerance of 25
        // deletes the tabs from 695 to 745.
        const int position = deleted.i16(), tolerance = hasTolerances ? tolerances.u16() : 0;
        std::erase_if(
            tabs, [&](const TabDescriptor& tab) { return std::abs(tab.position - position) <= tolerance; });
    }
    // The positions of all added tabs come before their descriptor bytes, so `added` walks the
    // positions while `operand` walks the bytes behind them.
    for (ByteReader added = operand.part(operand.u8() * sizeof(int16_t)); !added.atEnd();) {
        const uint8_t bits = operand.u8();
        // The low three bits are the alignment and the next three the leader: 0x0A gives jc 2 and
        // leader 1.
        const TabDescriptor tab{added.i16(), static_cast<uint8_t>(bits & 7),
                                static_cast<uint8_t>(bits >> 3 & 7)};
        // The search needs tabs sorted by position, and inserting at its result keeps them so. A
        // tab at an occupied position replaces the old one even in a full list; a new position is
        // dropped once there are kMostTabs.
        const auto place = std::ranges::lower_bound(tabs, tab.position, {}, &TabDescriptor::position);
        if (place != tabs.end() && place->position == tab.position)
            *place = tab;
        else if (tabs.size() < kMostTabs)
            tabs.insert(place, tab);
    }
}

void DecodeFrameSprm(ParagraphFrame& frame, Sprm sprm) {
    constexpr uint16_t kDropCapKindBits = 7;
    if (SetField<ParagraphFrame>(frame, sprm, kFrameFields)) return;
    ByteReader& operand = sprm.operand;
    switch (sprm.code) {
        case sprmPPc:
            frame.setBases(operand.u8());
            break;
        case sprmPDcs:
            frame.fdct = operand.u16() & kDropCapKindBits;
            break;
        case sprmPWHeightAbs:
            frame.dyaHeight = operand.u16();
            // The top bit is a flag that shares the value with the height, so it must be read
            // before it is cleared: 0x8168 is a minimum height of 360.
            frame.fMinHeight = (frame.dyaHeight & frame.kMinimumHeight) != 0;
            frame.dyaHeight &= ~frame.kMinimumHeight;
            break;
        default:
            break;
    }
}

}  // namespace

void AbsolutePosition::setBases(uint8_t positionCode) {
    // Each base takes two bits, and the value 3 keeps the current one. 0x70 sets pcHorz to 1 and
    // leaves pcVert as it was.
    if (const uint8_t base = positionCode >> 6; base != kNoBase) pcHorz = base;
    if (const uint8_t base = positionCode >> 4 & 3; base != kNoBase) pcVert = base;
}

bool ParagraphFrame::isGiven() const {
    // The distances from the text and the wrapping do not count either: without a size, position,
    // drop cap or one of these bases they make no frame.
    return fdct != 0 || dxaAbs != 0 || dyaAbs != 0 || dxaWidth > 0 || dyaHeight != 0 ||
           pcHorz == ofSideMargin || pcHorz == ofPageSide || pcVert == ofPageTop;
}

void decodeParagraphSprm(Pap& pap, Sprm sprm) {
    if (SetField<Pap>(pap, sprm, kFields)) return;
    ByteReader& operand = sprm.operand;
    switch (sprm.code) {
        case sprmPJc80:
        case sprmPJc:
            pap.jc = operand.u8();
            // Set for both codes, so that a later sprmPJc also takes back the physical meaning of
            // an earlier sprmPJc80.
            pap.isJcPhysical = sprm.code == sprmPJc80;
            break;
        case sprmPIlfo: {
            const int16_t ilfo = operand.i16();
            // The sign is only a flag: -3 means list 3 with its own indents kept. The absolute
            // value is calculated as an int, so even -32768 fits the unsigned member.
            pap.ilfo = static_cast<uint16_t>(std::abs(ilfo));
            pap.keepsIndents = ilfo < 0;
            break;
        }
        case sprmPNest80:
            // This is relative to the current indent. The sum is an int, so it cannot overflow
            // before it is limited: 360 with -720 gives 0.
            pap.dxaLeft = static_cast<int16_t>(std::clamp(pap.dxaLeft + operand.i16(), 0, INT16_MAX));
            break;
        case sprmPPropRMark90:
        case sprmPPropRMark:
            pap.propRMark = PropRMark(operand);
            break;
        case sprmPDyaLine:
            // If the operand ends after the first value, dyaLine has already changed while
            // fMultLinespace keeps its old value.
            pap.dyaLine = operand.i16();
            pap.fMultLinespace = operand.u16() != 0;
            break;
        case sprmPChgTabsPapx:
        case sprmPChgTabs:
            ChangeTabs(pap.tabs, operand, sprm.code == sprmPChgTabs);
            break;
        case sprmPBrcTop80:
        case sprmPBrcLeft80:
        case sprmPBrcBottom80:
        case sprmPBrcRight80:
        case sprmPBrcBetween80:
            // The distance between codes is the index of the side, so the five codes must be
            // consecutive and in the order of the borders, with the line between paragraphs last.
            pap.borders[sprm.code - sprmPBrcTop80] = decodeBrc80(operand);
            break;
        case sprmPBrcTop:
        case sprmPBrcLeft:
        case sprmPBrcBottom:
        case sprmPBrcRight:
        case sprmPBrcBetween:
            pap.borders[sprm.code - sprmPBrcTop] = decodeBrc(operand);
            break;
        case sprmPShd80:
            pap.shading = decodeShd80(operand);
            break;
        case sprmPShd:
            pap.shading = decodeShd(operand);
            break;
        default:
            DecodeFrameSprm(pap.frame, sprm);
    }
}

}  // namespace kx::doc
