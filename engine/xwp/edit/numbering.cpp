/*
 * Turns a preset number into a list definition by looking it up in two constant tables. A match
 * among the bullets gives one level, a match among the numberings gives nine, and without a match
 * the levels stay empty. The tables share no number, so at most one of the two loops adds levels.
 */
#include "engine/xwp/edit/numbering.h"

namespace kx {

namespace {

// Negative, so that the label starts to the left of the text of its paragraph.
constexpr int32_t kHangingLabel = -400;
constexpr uint32_t kPresetLabelMask = kMaskFonts | kMaskFontLatin | kMaskPlain;

struct BulletPreset {
    int32_t number;
    char16_t bullet;  // in Wingdings
};
constexpr BulletPreset kBullets[] = {{1, 108}, {2, 167}, {3, 117}, {4, 252}, {5, 216}};

struct NumberPreset {
    int32_t number;
    NumberFormat format;
    const char* suffix;
    bool includePrevious;
};
constexpr NumberPreset kNumbers[] = {{11, NumberFormat::decimal, ".", true},
                                     {12, NumberFormat::circled, "", false},
                                     {13, NumberFormat::upperLetter, ".", false},
                                     {14, NumberFormat::lowerLetter, ".", false},
                                     {15, NumberFormat::upperRoman, ".", false}};

}  // namespace

CNumberingDef makeNumberingPreset(int32_t presetNumber, const RefString& fontName) {
    CNumberingDef definition;
    // Stored even when neither table has the number, and cut to eight bits. Whether there are
    // levels tells if the preset exists, not this field.
    definition.presetNumber = static_cast<uint8_t>(presetNumber);
    definition.labelAttrMask = kPresetLabelMask;
    definition.fontName1 = fontName;
    for (const auto& [number, bullet] : kBullets) {
        if (number != presetNumber) continue;
        definition.fontName2 = "Wingdings";
        definition.levels.push_back({kHangingLabel, 0, bullet, NumberFormat::bullet, false, {}, {}});
    }
    for (const NumberPreset& preset : kNumbers) {
        if (preset.number != presetNumber) continue;
        definition.fontName2 = fontName;
        for (int level = 0; level < 9; ++level) {
            // Each level is indented 400 twips further, so level 2 gets 800. Level 0 has no labels
            // before it to include, whatever the preset says.
            definition.levels.push_back({kHangingLabel,
                                         400 * level,
                                         0,
                                         preset.format,
                                         preset.includePrevious && level > 0,
                                         {},
                                         preset.suffix});
        }
    }
    return definition;
}

}  // namespace kx
