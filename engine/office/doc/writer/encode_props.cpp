/*
 * Turns character and paragraph attributes into modifiers of the binary format, largely by
 * comparing them with a base and writing what differs. Character attributes are first converted to
 * a Chp for each of the four inputs, so the comparison is made between values as the file would
 * hold them. Paragraph attributes are compared in the model's terms, with helpers for alignment,
 * tabs, indents and borders. The helpers append to the caller's PropertyBuffer, and nothing is
 * kept between calls. Where a modifier has an older and a newer code, both are usually written, so
 * that old and new readers find one they know.
 */
#include "engine/office/doc/writer/encode_props.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/language.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/line_heights.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/borders.h"
#include "engine/office/word/shade_padding.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/line_spacing.h"

namespace kx::doc {

namespace {

// Converts character attributes to properties of the format.
Chp ChpOf(const CCharAttr& attr) {
    constexpr int kSmallestSize = 2, kLargestSize = 3276;
    Chp chp;
    // Each flag is set through a member pointer, so a new effect needs only an entry in
    // kEffectCodes, both here and where the modifiers are written.
    for (const EffectCode& code : kEffectCodes) chp.*code.flag = (attr.effects & code.effect) != 0;
    chp.fSmallCaps = attr.smallCaps;
    chp.fCaps = attr.allCaps;
    chp.fVanish = attr.hidden;
    chp.fBiDi = attr.rightToLeft;
    chp.kul = (attr.effects & kUnderline) != 0;
    // The file has one value for both, so superscript wins if both bits are set.
    chp.iss = attr.effects & kSuperscript ? issSuperscript
              : attr.effects & kSubscript ? issSubscript
                                          : issNormal;
    chp.ftcAscii = static_cast<uint16_t>(attr.fontIdLatin);
    chp.ftcFE = static_cast<uint16_t>(attr.fontIdFar);
    // Rounds to the nearest half point: a size of 240 gives 245 / 10 = 24, and a size of 0 is
    // raised to 2.
    chp.hps = static_cast<uint16_t>(std::clamp((attr.size + 5) / 10, kSmallestSize, kLargestSize));
    // A scale of 0 means that none is set, and leaves the default of Chp.
    if (attr.widthScale != 0) chp.wCharScale = attr.widthScale;
    // Assuming that an average letter is half as wide as the font size.
    chp.dxaSpace =
        attr.spacingInTwips ? attr.letterSpacing : ShortLength(attr.letterSpacing * attr.size / 200);
    // Only the low 16 bits count and are read as signed, so 0xFFC4 is -60 and gives -6.
    chp.hpsPos = static_cast<int16_t>(static_cast<int16_t>(attr.verticalOffset) / 10);

    chp.lidDefault = attr.languages.latin;
    chp.lidFE = attr.languages.eastAsian;
    chp.lidBi = attr.languages.complexScript;

    uint32_t ink = RgbOf(attr.textColor);
    // Text without a shading counts as standing on white, so that the swap below has a colour to
    // give to inverse text: black on nothing becomes white on black.
    uint32_t paper = attr.shaded ? RgbOf(attr.backColor) : kWhite;
    const bool isInverse = (attr.effects & kInverse) != 0;
    if (isInverse) std::swap(ink, paper);
    if (attr.shaded || isInverse) chp.shading.background = paper;
    // Black text keeps the default colour of Chp unless it is shaded; on a shading, black is set
    // outright.
    if (ink != 0 || attr.shaded) chp.colour = ink;
    return chp;
}

// The operand first removes the tabs of the base and then sets all those of the paragraph, even
// the ones in both. From a base with 720 to tabs at 720 and 1440 it holds 1, 720, 2, 720, 1440 and
// two bytes for the kinds. Without tabs of its own the paragraph still writes the removal, with a
// second count of 0.
void encodeTabs(const CParaAttr& attr, const CParaAttr& base, PropertyBuffer& out) {
    if (attr.tabs == base.tabs) return;
    // As many as the modifier can hold.
    constexpr size_t kMostTabs = 64;
    const auto tabs = std::span(attr.tabs).first(std::min(attr.tabs.size(), kMostTabs));
    const auto deleted = std::span(base.tabs).first(std::min(base.tabs.size(), kMostTabs));
    ByteWriter operand;
    operand.u8(deleted.size());
    for (const TabStop& tab : deleted) operand.u16(ShortLength(tab.tabPos));
    operand.u8(tabs.size());
    for (const TabStop& tab : tabs) operand.u16(ShortLength(tab.tabPos));
    // One byte for each tab, after all the positions: the kind in the lowest three bits and the
    // leader above them, so kind 1 with leader 2 gives 1 | 16 = 17.
    for (const TabStop& tab : tabs)
        operand.u8(CodeOfValue(kTabKinds, tab.tabKind) | CodeOfValue(kTabLeaders, tab.tabLeader) << 3);
    out.add(sprmPChgTabsPapx, operand);
}

// Nothing is written if the borders are equal. Otherwise each side that the paragraph or its base
// has is written, with an empty record for one that only the base has, since leaving it out would
// let the base's border show.
void encodeParaBorders(const ParaBorder& attr, const ParaBorder& base, PropertyBuffer& out) {
    if (attr == base) return;
    constexpr int32_t kWidestSpace = 31;
    // In the order of Side, and then what is between paragraphs.
    const std::pair<ParaBorderSide, int32_t> sides[] = {{kBorderTop, attr.borderSpaceTop},
                                                        {kBorderLeft, attr.borderSpaceLeft},
                                                        {kBorderBottom, attr.borderSpaceBottom},
                                                        {kBorderRight, attr.borderSpaceRight},
                                                        {kBorderBetweenParagraphs, attr.borderSpaceTop}};
    // The index is added to the first code of each series, so the order of the array must stay
    // that of the codes.
    for (size_t side = 0; side < std::size(sides); ++side) {
        const bool isBetween = sides[side].first == kBorderBetweenParagraphs;
        BorderRecord border = EncodeBorder(isBetween ? attr.lineBetweenParagraphs() : attr.line());
        border.shadow = (attr.borderSides & kBorderShadow) != 0;
        // A side needs both its bit and a visible line, as EncodeBorder returns type 0 for a line
        // that is not drawn.
        const bool isThere = (attr.borderSides & sides[side].first) && border.type != 0;
        if (!isThere && !(base.borderSides & sides[side].first)) continue;
        // From twips to whole points, of which the record takes up to 31: 100 gives 5, and 700
        // gives 35 and is cut to 31.
        border.spacing = static_cast<uint8_t>(std::clamp(sides[side].second / 20, 0, kWidestSpace));
        const BorderRecord shown = isThere ? border : BorderRecord();
        ByteWriter operand;
        out.add(static_cast<SprmCode>(sprmPBrcTop80 + side), encodeBrc80(shown));
        out.add(static_cast<SprmCode>(sprmPBrcTop + side), encodeBrc(operand, shown));
    }
}

// The old modifier has the physical side, the new one is relative to the direction of the text.
void EncodeAlignment(const CParaAttr& attr, const CParaAttr& base, PropertyBuffer& out) {
    // The alignment is written without a comparison. In right-to-left text jcRight - seen swaps
    // left and right, as jcLeft is 0: a paragraph on the right gets jcRight in the old modifier
    // and jcLeft in the new one. Centred and justified text is the same in both.
    const uint8_t seen = CodeOfValue(kAlignments, attr.align);
    const bool isMirrored = attr.rightToLeft && (seen == jcLeft || seen == jcRight);
    out.add(sprmPJc80, seen);
    // The base counts too, because a left-to-right paragraph must turn off the direction of a
    // right-to-left style.
    if (attr.rightToLeft || base.rightToLeft)
        out.add(sprmPFBiDi, attr.rightToLeft).add(sprmPJc, isMirrored ? jcRight - seen : seen);
}

}  // namespace

// The limit is 22 * 1440 = 31680, which fits 16 bits: 40000 becomes 31680 and -40000 becomes
// -31680. The parameter is wide so that callers can pass a 64-bit difference that has not been cut
// yet.
int16_t ShortLength(int64_t twips) {
    constexpr int64_t kLongest = 31680;
    return static_cast<int16_t>(std::clamp(twips, -kLongest, kLongest));
}

// Sizes of 240 and 244 both become 24 half points, so such a difference writes nothing.
void encodeCharProps(const CCharAttr& attr, PropertyBuffer& out, const CCharAttr& base,
                     const CCharAttr& style, const CCharAttr& plain, PropsOwner owner) {
    const Chp chp = ChpOf(attr), ofParagraph = ChpOf(base), ofStyle = ChpOf(style), ofPlain = ChpOf(plain);
    // The text would get the character style's value where that style differs from plain, and the
    // paragraph's elsewhere. With plain 20, style 28 and paragraph 24, text of 28 needs no
    // modifier, but text of 24 does.
    const auto isChanged = [&](auto member) {
        const bool isInStyle = ofStyle.*member != ofPlain.*member;
        return chp.*member != (isInStyle ? ofStyle : ofParagraph).*member;
    };
    const auto add = [&](SprmCode code, auto member) {
        if (isChanged(member)) out.add(code, chp.*member);
    };
    // A character style may turn these off where the paragraph's style has turned them on.
    const auto addToggle = [&](SprmCode code, auto member) {
        // If both styles are bold, a reader combines them to text that is not bold. Bold text
        // equals the style's value, so isChanged alone would miss it, and the flag has to be
        // written.
        const bool isInBoth = ofStyle.*member != ofPlain.*member && ofParagraph.*member != ofPlain.*member;
        if (isInBoth || isChanged(member)) out.add(code, chp.*member);
    };
    for (const EffectCode& effect : kEffectCodes) addToggle(effect.code, effect.flag);
    addToggle(sprmCFSmallCaps, &Chp::fSmallCaps);
    addToggle(sprmCFCaps, &Chp::fCaps);
    addToggle(sprmCFVanish, &Chp::fVanish);
    add(sprmCKul, &Chp::kul);
    add(sprmCDxaSpace, &Chp::dxaSpace);
    // Some programs apply only the last of these two, even one that turns a style's off.
    if (chp.iss != issNormal) add(sprmCHpsPos, &Chp::hpsPos);
    // Superscript or subscript thus comes after the position, while for normal text the position
    // is the last.
    add(sprmCIss, &Chp::iss);
    if (chp.iss == issNormal) add(sprmCHpsPos, &Chp::hpsPos);
    add(sprmCCharScale, &Chp::wCharScale);
    add(sprmCCv, &Chp::colour);
    add(sprmCRgFtc0, &Chp::ftcAscii);
    add(sprmCRgFtc1, &Chp::ftcFE);
    // The third font slot follows the Latin font, so the two change together.
    add(sprmCRgFtc2, &Chp::ftcAscii);
    add(sprmCHps, &Chp::hps);
    add(sprmCFBiDi, &Chp::fBiDi);
    // Programs from before 2002 know only the first of the two codes for a language.
    for (const auto& [code, member] : {std::pair(sprmCRgLid0_80, &Chp::lidDefault),
                                       {sprmCRgLid0, &Chp::lidDefault},
                                       {sprmCRgLid1_80, &Chp::lidFE},
                                       {sprmCRgLid1, &Chp::lidFE},
                                       {sprmCLidBi, &Chp::lidBi}})
        if (chp.*member != kUnknownLanguage) add(code, member);
    // Text of complex scripts has its own.
    for (const auto& [code, member] : {std::pair(sprmCFBoldBi, &Chp::fBold), {sprmCFItalicBi, &Chp::fItalic}})
        if (chp.fBiDi || isChanged(member)) out.add(code, chp.*member);
    // Size and font for complex scripts are taken from the ordinary ones. Right-to-left text gets
    // them even if nothing has changed.
    for (const auto& [code, member] : {std::pair(sprmCHpsBi, &Chp::hps), {sprmCFtcBi, &Chp::ftcAscii}})
        if (chp.fBiDi || isChanged(member)) out.add(code, chp.*member);
    if (ByteWriter operand; isChanged(&Chp::shading)) {
        // A highlight is a mark on text, so styles get none, and neither does inverse text, whose
        // background is its swapped text colour.
        const bool isHighlight = owner == PropsOwner::text && attr.shaded && !(attr.effects & kInverse);
        const int32_t highlight = isHighlight ? HighlightToIco(attr.backColor) : 0;
        // That of the style would lie over a shading.
        if (highlight != 0 || base.shaded || style.shaded) out.add(sprmCHighlight, highlight);
        // A colour without a highlighter code gives 0 and is written as a shading. Otherwise the
        // highlight alone carries it.
        if (highlight == 0) out.add(sprmCShd, encodeShd(operand, chp.shading));
    }
}

// The first line is relative to the others: a start of 720 with -360 puts it at 360.
void EncodeIndents(int32_t start, int32_t firstLine, PropertyBuffer& out) {
    out.add(sprmPDxaLeft80, ShortLength(start)).add(sprmPDxaLeft180, ShortLength(firstLine));
    out.add(sprmPDxaLeft, ShortLength(start)).add(sprmPDxaLeft1, ShortLength(firstLine));
}

void encodeParaProps(const CParaAttr& attr, PropertyBuffer& out, const CParaAttr& base) {
    const auto add = [&](SprmCode code, auto member) {
        if (attr.*member != base.*member) out.add(code, attr.*member);
    };
    // The model's indents are physical sides, while the modifiers mean start and end in the
    // direction of the text. Resolving both before the comparison means that a right indent of 720
    // in a left-to-right base equals a left one of 720 in right-to-left text.
    const auto endOf = [](const CParaAttr& each) {
        return ShortLength(each.rightToLeft ? each.leftIndent : each.rightIndent);
    };
    EncodeAlignment(attr, base, out);
    encodeTabs(attr, base, out);
    const int32_t start = attr.rightToLeft ? attr.rightIndent : attr.leftIndent;
    // With a hanging first line the model's indent is that of the first line, but the file wants
    // that of the rest: 360 with a first line of -360 gives a start of 360 + 360 = 720. A positive
    // first line leaves the start as it is. The difference is taken in 64 bits so that it cannot
    // overflow.
    EncodeIndents(ShortLength(int64_t{start} - std::min(attr.firstIndent, 0)), attr.firstIndent, out);
    if (const int16_t end = endOf(attr); end != endOf(base))
        out.add(sprmPDxaRight80, end).add(sprmPDxaRight, end);
    // Length and automatic flag go together: if either differs, both are written, and a negative
    // length becomes 0.
    const auto addSpace = [&](ParaSpace side, SprmCode length, SprmCode isAutomatic) {
        if (attr.*side.length == base.*side.length && attr.*side.isAutomatic == base.*side.isAutomatic)
            return;
        out.add(length, ShortLength(std::max(attr.*side.length, 0))).add(isAutomatic, attr.*side.isAutomatic);
    };
    addSpace(kSpaceBefore, sprmPDyaBefore, sprmPFDyaBeforeAuto);
    addSpace(kSpaceAfter, sprmPDyaAfter, sprmPFDyaAfterAuto);
    add(sprmPFContextualSpacing, &CParaAttr::dropsSpaceBetween);
    add(sprmPFKeep, &CParaAttr::keepLinesTogether);
    add(sprmPFKeepFollow, &CParaAttr::keepWithNext);
    add(sprmPFPageBreakBefore, &CParaAttr::pageBreakBefore);
    // Like the two modifiers for widow control and word wrap below, this is written without a
    // comparison, so it holds whatever the style says.
    out.add(sprmPFUsePgsuSettings, isSpacedByGrid(attr));
    if (attr.vertAlign != base.vertAlign)
        out.add(sprmPWAlignFont, CodeOfValue(kFontAlignments, attr.vertAlign));
    out.add(sprmPFWidowControl, attr.widowControl).add(sprmPFWordWrap, attr.farWordWrap);
    // Both are converted before they are compared, so a difference that the conversion removes
    // writes nothing.
    encodeParaBorders(word::BorderInFile(attr), word::BorderInFile(base), out);
    // Shading has to stay the last step, because this return leaves the method.
    if (attr.shading() == base.shading()) return;
    ByteWriter operand;
    // The default pattern becomes -1, which EncodeShading takes as none. A paragraph without a
    // shade colour writes an empty record, which removes the shading of its base.
    const int32_t pattern = attr.shadePattern == ParaShading().shadePattern ? -1 : attr.shadePattern;
    out.add(sprmPShd, encodeShd(operand, attr.shadeColor == ParaShading::kNone
                                             ? ShadingRecord()
                                             : EncodeShading(attr.shadeColor, attr.shadeBackColor, pattern)));
}

void encodeLineSpacing(const CWpDocument& document, const CParaAttr& attr, const CCharAttr& largest,
                       PropertyBuffer& out) {
    using Rule = FileLineSpacing::Rule;
    FileLineSpacing spacing = GetFileLineSpacing(document, attr, largest, FontScript::latin);
    // Without a height lines are single, and must not get that of their style.
    if (spacing.line <= 0) spacing = {Rule::automatic, kSingleLineSpacing, 0};
    // An exact height is stored as a negative number: 240 becomes -240, or 0xFF10. The unsigned
    // type keeps its sign bits out of the upper half of the operand, where the next line puts the
    // flag for automatic spacing: 360 with that flag is 0x10168.
    const auto dyaLine =
        static_cast<uint16_t>(ShortLength(spacing.rule == Rule::exact ? -spacing.line : spacing.line));
    out.add(sprmPDyaLine, dyaLine | (spacing.rule == Rule::automatic) << 16);
}

BorderRecord EncodeBorder(const CBorderLine& line) {
    constexpr int32_t kSingle = 1;
    // An empty record has type 0, which encodeParaBorders reads as no border. A line that is drawn
    // gets at least type 1, so a style without a counterpart becomes a single line instead of
    // vanishing.
    if (line.color == kNoColor || line.dashStyle == 0 || line.compoundKind == 0) return {};
    return {static_cast<uint8_t>(word::StrokeWidthOf(line)),
            static_cast<uint8_t>(std::max(LineStyleToBorderType(line.compoundKind, line.dashStyle), kSingle)),
            RgbOf(line.color)};
}

ShadingRecord EncodeShading(uint32_t color, uint32_t backColor, int32_t pattern) {
    // Without a pattern the colour fills the background. With one it is the colour of the pattern,
    // and backColor lies behind it.
    if (pattern <= 0) return {.background = RgbOf(color)};
    return {RgbOf(color), RgbOf(backColor), static_cast<uint16_t>(ShadePatternToWord(pattern))};
}

}  // namespace kx::doc
