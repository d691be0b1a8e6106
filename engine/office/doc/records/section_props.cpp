/*
 * Translates between the modifiers stored for a section and the fields of a Sep. The table
 * kNumbers serves both directions for plain numbers, while column sizes and page borders have
 * branches of their own. Reading changes only the fields that a modifier names, so the Sep passed
 * in supplies the starting values. Writing compares with a default Sep and leaves out equal
 * numbers unless their entry demands them.
 */
#include "engine/office/doc/records/section_props.h"

namespace kx::doc {

namespace {

struct Number {
    SprmCode code;
    int32_t Sep::*member;
    bool isAlwaysWritten = false;  // programs differ in its default
};

// clang-format off
constexpr Number kNumbers[] = {
    {sprmSDyaLinePitch, &Sep::dyaLinePitch, true}, {sprmSXaPage, &Sep::xaPage, true}, {sprmSYaPage, &Sep::yaPage, true},
    {sprmSDxaLeft, &Sep::dxaLeft, true}, {sprmSDxaRight, &Sep::dxaRight, true}, {sprmSDyaTop, &Sep::dyaTop, true},
    {sprmSDyaBottom, &Sep::dyaBottom, true}, {sprmSDzaGutter, &Sep::dzaGutter, true},
    {sprmSDyaHdrTop, &Sep::dyaHdrTop, true}, {sprmSDyaHdrBottom, &Sep::dyaHdrBottom, true},
    {sprmSDxaColumns, &Sep::dxaColumns, true}, {sprmSBkc, &Sep::bkc}, {sprmSClm, &Sep::clm},
    {sprmSFTitlePage, &Sep::fTitlePage}, {sprmSVjc, &Sep::vjc}, {sprmSDmPaperReq, &Sep::dmPaperReq},
    {sprmSBOrientation, &Sep::dmOrientPage}, {sprmSCcolumns, &Sep::ccolM1},
    {sprmSFEvenlySpaced, &Sep::fEvenlySpaced}, {sprmSLBetween, &Sep::fLBetween},
    {sprmSNfcPgn, &Sep::nfcPgn}, {sprmSFPgnRestart, &Sep::fPgnRestart},
    {sprmSPgnStart97, &Sep::pgnStart, true}, {sprmSRncFtn, &Sep::rncFtn}, {sprmSFBiDi, &Sep::fBiDi}, {sprmSTextFlow, &Sep::textFlow},
    {sprmSPgbProp, &Sep::pgbProp}};
// clang-format on

void decodeSectionSprm(Sep& sep, Sprm sprm) {
    ByteReader& operand = sprm.operand;
    if (sprm.code == sprmSDxaColWidth || sprm.code == sprmSDxaColSpacing) {
        const size_t index = operand.u8();
        if (index >= Sep::kMostColumns) return;
        // Widths and spacings arrive for one column at a time, so index 2 in an empty list makes
        // three columns, the others 0 twips wide until their own modifiers come.
        if (index >= sep.columns.size()) sep.columns.resize(index + 1);
        (sprm.code == sprmSDxaColWidth ? sep.columns[index].width : sep.columns[index].spacing) =
            operand.i16();
    } else if (sprm.code >= sprmSBrcTop80 && sprm.code <= sprmSBrcRight80) {
        sep.pageBorders[sprm.code - sprmSBrcTop80] = decodeBrc80(operand);
    } else if (sprm.code >= sprmSBrcTop && sprm.code <= sprmSBrcRight) {
        sep.pageBorders[sprm.code - sprmSBrcTop] = decodeBrc(operand);
    } else {
        // The size of the operand decides how it is read: one byte is unsigned, anything else is a
        // signed 16-bit number. A code without an entry changes nothing.
        for (const Number& number : kNumbers)
            if (number.code == sprm.code)
                sep.*number.member = operand.size() == 1 ? operand.u8() : operand.i16();
    }
}

}  // namespace

void applySectionGrpprl(Sep& sep, Grpprl grpprl) {
    ForEachSprm(grpprl, [&](const Sprm& sprm) { decodeSectionSprm(sep, sprm); });
}

void encodeSectionProps(const Sep& sep, PropertyBuffer& out) {
    const Sep standard;
    for (const auto& [code, member, isAlwaysWritten] : kNumbers)
        if (isAlwaysWritten || sep.*member != standard.*member) out.add(code, sep.*member);
    for (int32_t index = 0; const Sep::Column& column : sep.columns) {
        // The low byte is the index and the size follows it, as decodeSectionSprm reads them:
        // column 1 with 4320 twips gives 0x10E001.
        out.add(sprmSDxaColWidth, index | column.width << 8);
        // Spacing lies between columns, so the last one, at index ccolM1, has none.
        if (index < sep.ccolM1) out.add(sprmSDxaColSpacing, index | column.spacing << 8);
        ++index;
    }
    for (uint16_t side = 0; side < kSideCount; ++side) {
        const BorderRecord& border = sep.pageBorders[side];
        if (border.type == 0) continue;
        ByteWriter operand;
        // Both forms set the same side when read, so the fuller one comes second and wins.
        out.add(static_cast<SprmCode>(sprmSBrcTop80 + side), encodeBrc80(border));
        out.add(static_cast<SprmCode>(sprmSBrcTop + side), encodeBrc(operand, border));
    }
}

}  // namespace kx::doc
