/*
 * Checks how list labels are put together, how a definition is matched to a preset by its levels
 * alone, and how a style that carries numbering reaches a paragraph. Presets from buildPreset
 * serve as input for the first two, and a small document for the third.
 */
#include "engine/xwp/text/numbering.h"

#include <gtest/gtest.h>

#include "engine/xwp/text/range.h"
#include "engine/xwp/text/style_list.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

TEST(Numbering, LabelsTakeInTheLevelsBefore) {
    const int32_t counters[] = {3, 1, 2};
    const CNumberingDef nested = buildPreset(11, "Arial");
    // One counter per level, outermost first, so level 2 reads all three. Level 3 has no counter
    // and its label is empty.
    EXPECT_EQ(nested.buildLabel(2, counters), "3.1.2.");
    EXPECT_EQ(nested.buildLabel(2, counters, true, false), "3.1.2");
    EXPECT_EQ(nested.buildLabel(3, counters), "");
    EXPECT_EQ(buildPreset(13, "Arial").buildLabel(2, counters), "B.");
    EXPECT_EQ(buildPreset(2, "Arial").buildLabel(0, counters), u"\u00A7");
    EXPECT_TRUE(buildPreset(7, "Arial").levels.empty());
}

TEST(Numbering, AListIsKnownByItsLook) {
    for (const int32_t preset : {1, 2, 3, 4, 5, 11, 12, 13, 14, 15}) {
        CNumberingDef definition = buildPreset(preset, "Arial");
        // With the number cleared, findPreset has only the levels left to go by.
        definition.presetNumber = 0;  // as from a file
        EXPECT_EQ(findPreset(definition, 0), preset);
    }
    const auto bullet = [](char16_t sign, const char* font) {
        const CNumberingLevel level{
            .bulletChar = sign, .format = NumberFormat::bullet, .bulletFont = RefString(font)};
        return findPreset({.levels = {level}}, 0);
    };
    EXPECT_EQ(bullet(0xF0FC, "Wingdings"), 4);
    EXPECT_EQ(bullet(0xF0B7, "Symbol"), 1);
    EXPECT_EQ(bullet(u'✔', ""), 4);
    // A sign that belongs to no preset gives 0.
    EXPECT_EQ(bullet(u'-', "Arial"), 0);
    EXPECT_EQ(findPreset({.levels = {{.format = NumberFormat::upperLetters}}}, 0), 13);
}

TEST(Numbering, AStylePutsParagraphsIntoItsList) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& first = TextDocument::addLine(column, u"one that");
    CLine& second = TextDocument::addLine(column, u" goes on\n");
    CStyle& style = *document.m_StyleList->findByName("Numbering");
    style.numberingLevel = 2;
    // The range is one position in the first line, yet the second changes too, because the
    // paragraph only ends with its \n.
    ASSERT_TRUE(applyStyleToRange(document, CRange({&first, 0}), style.id));
    for (const CLine* line : {&first, &second}) {
        EXPECT_EQ(line->m_nBulletId, 1);
        EXPECT_EQ(line->m_nLevel, 2);
        EXPECT_EQ(document.m_ParaAttrPool.get(line->m_nParaAttr).leftIndent, 800);
        EXPECT_EQ(document.m_ParaAttrPool.get(line->m_nParaAttr).firstIndent, -400);
    }
    EXPECT_EQ(document.m_Numbering->findOrAdd(*style.numbering), 0);
}

}  // namespace
}  // namespace kx
