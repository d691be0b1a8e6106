/*
 * Applies one modifier at a time to a Chp that already holds the earlier ones, so the order of the
 * calls matters: later values replace earlier ones, and some operands change the value they find.
 * A code is looked up first among the plain fields, then in the switch for operands that need
 * converting, and last among the on/off flags. One that is found nowhere changes nothing.
 */
#include "engine/office/doc/records/character_props.h"

#include <algorithm>

#include "engine/office/doc/records/sprm_fields.h"

namespace kx::doc {

namespace {

// These are kept apart from the plain fields because their operand is not simply a value: Toggle
// may also invert or keep what is there.
constexpr std::pair<SprmCode, bool Chp::*> kToggles[] = {
    {sprmCFBold, &Chp::fBold},           {sprmCFItalic, &Chp::fItalic},
    {sprmCFStrike, &Chp::fStrike},       {sprmCFDStrike, &Chp::fDStrike},
    {sprmCFOutline, &Chp::fOutline},     {sprmCFShadow, &Chp::fShadow},
    {sprmCFEmboss, &Chp::fEmboss},       {sprmCFImprint, &Chp::fImprint},
    {sprmCFSmallCaps, &Chp::fSmallCaps}, {sprmCFCaps, &Chp::fCaps},
    {sprmCFVanish, &Chp::fVanish},       {sprmCFBiDi, &Chp::fBiDi},
    {sprmCFSpec, &Chp::fSpec},           {sprmCFRMarkDel, &Chp::fRMarkDel},
    {sprmCFRMarkIns, &Chp::fRMarkIns},   {sprmCFData, &Chp::fData},
    {sprmCFOle2, &Chp::fOle2},           {sprmCFBoldBi, &Chp::fBoldBi},
    {sprmCFItalicBi, &Chp::fItalicBi},   {sprmCFComplexScripts, &Chp::fComplexScripts}};

// Two codes may lead to the same field, as both forms of the language codes do; the one applied
// last wins.
constexpr SprmField<Chp> kFields[] = {{sprmCKul, &Chp::kul},
                                      {sprmCKcd, &Chp::kcd},
                                      {sprmCIss, &Chp::iss},
                                      {sprmCRgFtc0, &Chp::ftcAscii},
                                      {sprmCRgFtc1, &Chp::ftcFE},
                                      {sprmCHps, &Chp::hps},
                                      {sprmCFtcBi, &Chp::ftcBi},
                                      {sprmCHpsBi, &Chp::hpsBi},
                                      {sprmCRgLid0_80, &Chp::lidDefault},
                                      {sprmCRgLid1_80, &Chp::lidFE},
                                      {sprmCRgLid0, &Chp::lidDefault},
                                      {sprmCRgLid1, &Chp::lidFE},
                                      {sprmCLidBi, &Chp::lidBi},
                                      {sprmCCharScale, &Chp::wCharScale},
                                      {sprmCDxaSpace, &Chp::dxaSpace},
                                      {sprmCHpsPos, &Chp::hpsPos},
                                      {sprmCIbstRMark, &Chp::ibstRMark},
                                      {sprmCDttmRMark, &Chp::dttmRMark},
                                      {sprmCIbstRMarkDel, &Chp::ibstRMarkDel},
                                      {sprmCDttmRMarkDel, &Chp::dttmRMarkDel}};

// 0 and 1 set the flag, 0x81 inverts it, and other operands leave it alone. The inversion works on
// the current value, so the style's properties must be in place before: with bold from the style,
// 0x81 gives text that is not bold.
void Toggle(bool& flag, uint8_t operand) {
    constexpr uint8_t kOppositeOfStyle = 0x81;
    if (operand <= 1) flag = operand != 0;
    if (operand == kOppositeOfStyle) flag = !flag;
}

}  // namespace

void decodeCharSprm(Chp& chp, Sprm sprm) {
    constexpr int kSmallestSize = 8, kLargestSize = 32766;
    if (SetField<Chp>(chp, sprm, kFields)) return;
    ByteReader& operand = sprm.operand;
    switch (sprm.code) {
        case sprmCHpsInc: {
            const uint8_t size = operand.u8();
            // Zero brings back the default of 20 half points here, whereas sprmCHpsNew50 keeps the
            // current size for it.
            chp.hps = size != 0 ? size : Chp().hps;
            break;
        }
        case sprmCHpsNew50:
            if (const uint16_t size = operand.u16()) chp.hps = size;
            break;
        case sprmCHpsInc1:
            // The operand is signed and the sum is an int, so it can't wrap before it is limited:
            // 20 with -16 gives 4, which becomes 8.
            chp.hps = static_cast<uint16_t>(std::clamp(chp.hps + operand.i16(), kSmallestSize, kLargestSize));
            break;
        case sprmCHpsPosAdj:
            // The byte is signed: 0xFA lowers the text by 6 half points.
            chp.hpsPos = static_cast<int8_t>(operand.u8());
            break;
        case sprmCIco:
            chp.colour = ColorOfIco(operand.u8());
            break;
        case sprmCCv:
            chp.colour = ReadColor(operand);
            break;
        case sprmCCvUl:
            chp.underlineColour = ReadColor(operand);
            break;
        case sprmCBrc80:
            chp.border = decodeBrc80(operand);
            break;
        case sprmCBrc:
            chp.border = decodeBrc(operand);
            break;
        case sprmCHighlight:
            chp.highlightColour = ColorOfIco(operand.u8());
            break;
        case sprmCShd80:
            chp.shading = decodeShd80(operand);
            break;
        case sprmCShd:
            chp.shading = decodeShd(operand);
            break;
        case sprmCPropRMark90:
        case sprmCPropRMark:
            chp.propRMark = PropRMark(operand);
            break;
        case sprmCPicLocation:
            chp.fcPic = operand.u32();
            break;
        case sprmCSymbol:
            // The font precedes the character in the operand. The run is also marked as special,
            // since its text holds only a placeholder.
            chp.ftcSym = operand.u16();
            chp.xchSym = operand.u16();
            chp.fSpec = true;
            break;
        default:
            // Each code is in the table once, so the operand's byte is read at most once.
            for (const auto& [code, flag] : kToggles)
                if (code == sprm.code) Toggle(chp.*flag, operand.u8());
    }
}

}  // namespace kx::doc
