/*
 * Checks conversions between the model's codes and those of Word files: colours, shading, borders,
 * gradient angles, symbols and line spacing. Small tables of pairs feed the converters directly.
 * Where the answer depends on a font, a document is needed, because the font is passed on as an
 * entry in its pool of character attributes.
 */
#include "engine/office/common/word_codes.h"

#include <gtest/gtest.h>

#include "engine/office/common/gradient_direction.h"
#include "engine/office/common/line_heights.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {
namespace {

// The font is added first, as the attribute refers to it by id. Gives the index in the pool.
int32_t AttrInFont(CWpDocument& document, const char* face) {
    CCharAttr attr;
    attr.fontIdLatin = document.m_FontTable->addFontByName(face);
    return document.m_CharAttrPool.findOrAdd(attr);
}

TEST(WordCodes, TablesEndWhereTheFormatDoes) {
    EXPECT_EQ(ColorToIco(IcoToColor(3)), 3);
    EXPECT_EQ(ColorToIco(0), 0);
    // 17 lies beyond the table and comes back unchanged.
    EXPECT_EQ(IcoToColor(17), 17u);
    for (auto [pattern, ipat] : {std::pair{-1, 0}, {8, 10}, {21, 25}, {26, 9}, {40, 17}, {41, 3}})
        EXPECT_EQ(ShadePatternToWord(pattern), ipat) << pattern;
    EXPECT_EQ(LineStyleToBorderType(5, 2), 10);
    EXPECT_EQ(LineStyleToBorderType(1, 2), 6);
}

TEST(WordCodes, GradientsAcrossAndAslantRunTheSameWayWithEitherSign) {
    // Full turns may not simply be taken off: -270 and 90 point the same way, yet only -270 is
    // reversed.
    const std::tuple<int, int, bool> kDirections[] = {
        {0, 0, false},     {90, -90, false}, {-90, -90, false}, {45, -135, false}, {135, -45, false},
        {-45, -45, false}, {180, 0, true},   {270, -90, true},  {-270, -90, true}, {20, 0, false},
        {-20, 0, true},    {-340, 0, true},  {-180, 0, false}};
    for (const auto& [degrees, angle, isReversed] : kDirections) {
        const GradientDirection direction = GradientDirection::nearest(degrees);
        EXPECT_EQ(std::pair(direction.angle, direction.isReversed), std::pair(angle, isReversed)) << degrees;
    }
}

TEST(WordCodes, FontsDecideSignsAndLineHeights) {
    CWpDocument document;
    for (const auto& [font, sign] : {std::pair("Wingdings", 0xF04A), {"Arial", 0x4A}})
        EXPECT_EQ(SignWithHighCode(document, 0x4A, document.m_CharAttrPool.get(AttrInFont(document, font))),
                  sign);
    // 0xF0A0 and 0xF0AD stay high, since 0xA0 and 0xAD would be a no-break space and a soft
    // hyphen.
    for (auto [code, kept] : {std::pair{0xF04A, 0x4A}, {0xF0A0, 0xF0A0}, {0xF0AD, 0xF0AD}, {0xAC, 0xAC}})
        EXPECT_EQ(LabelSignInModel(static_cast<char16_t>(code)), kept);

    CParaAttr paragraph;
    paragraph.lineValue = 115;
    for (const auto& [font, line] : {std::pair("Calibri", 226), {"Unknown", 240}}) {
        const CCharAttr& look = document.m_CharAttrPool.get(AttrInFont(document, font));
        EXPECT_EQ(GetFileLineSpacing(document, paragraph, look, FontScript::latin).line, line) << font;
    }
}

}  // namespace
}  // namespace kx
