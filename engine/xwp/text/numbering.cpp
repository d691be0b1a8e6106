/*
 * Builds the labels of list items from a list's definition and the numbers of its levels, and
 * applies definitions to paragraphs. A label comes either from a level's pattern or from the
 * pieces of the levels in its chain, which getChainStart finds. Presets are ready definitions that
 * can be built by number and recognized again by their look. Paragraphs refer to a definition
 * through its place in the document's numbering table, so setParagraphNumbering adds it there
 * first.
 */
#include "engine/xwp/text/numbering.h"

#include <algorithm>
#include <iterator>

#include "engine/image/font/font_names.h"
#include "engine/image/font/sign_fonts.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

// Used for the presets and for levels deeper than a definition describes.
static constexpr int32_t kLevelIndent = 400;

// The levels that can be given to a paragraph, and the codes that stand for numbers in a pattern,
// are below this.
static constexpr int kLevels = 9;

// ---- Labels

RefString CNumberingLevel::formatLabel(int32_t number, bool withPrefix, bool withSuffix) const {
    RefString label = withPrefix ? prefix : RefString();
    // A bullet ignores the number.
    label += format == NumberFormat::bullet ? RefString(bulletChar) : FormatNumber(number, format);
    return withSuffix ? label + suffix : label;
}

// Levels deeper than the definition look like its first one; a negative level, or a definition
// without levels, gives null.
const CNumberingLevel* CNumberingDef::getLevel(int32_t level) const {
    if (level < 0 || levels.empty()) return nullptr;
    return &levels[level < static_cast<int32_t>(levels.size()) ? level : 0];
}

int32_t CNumberingDef::getIndentOfLevel(int32_t level) const {
    const auto last = static_cast<int32_t>(levels.size()) - 1;
    if (last < 0) return kLevelIndent * level;
    // If the last of three levels is indented by 800, level 4 is two further and gets 1600. The
    // level must not be negative.
    return levels[std::min(level, last)].leftIndent + kLevelIndent * std::max(level - last, 0);
}

// The topmost level that the label of this one refers to; the level itself if it stands alone.
int32_t CNumberingDef::getChainStart(int32_t level) const {
    if (level >= static_cast<int32_t>(levels.size())) return level;
    if (const std::optional<RefString>& pattern = levels[level].pattern) {
        // Small codes in a pattern are levels. Its ordinary characters have higher codes than any
        // level, as a full stop has 46, and so do not lower the minimum.
        for (const char16_t code : pattern->view()) level = std::min<int32_t>(level, code);
        return level;
    }
    while (level > 0 && levels[level].includePrevious) --level;
    return level;
}

RefString CNumberingDef::getBulletFont(int32_t level) const {
    const CNumberingLevel* own = getLevel(level);
    if (!own || own->format != NumberFormat::bullet) return {};
    if (!own->bulletFont.isEmpty()) return own->bulletFont;
    // The level has no font of its own, so the label's fonts apply, the Latin one first, as in
    // applyLabelFonts.
    return labelAttrMask & kMaskFontLatin ? fontName2 : labelAttrMask & kMaskFonts ? fontName1 : RefString();
}

int32_t CNumberingDef::getStart(int32_t level) const {
    return level < static_cast<int32_t>(levels.size()) ? levels[level].start : 1;
}

// Makes the levels above start with the given numbers, so that a list whose first item is at this
// level shows them in its label. Levels outside the chain are left alone.
void CNumberingDef::beginBelow(int32_t level, std::span<const int32_t> numbers) {
    for (int32_t above = getChainStart(level); above < level; ++above) levels[above].start = numbers[above];
}

bool CNumberingDef::restartsAfter(int32_t level, int32_t other) const {
    const CNumberingLevel* own = getLevel(level);
    // With a restartLevel of 1, level 2 begins again after an item of level 0 but not after one of
    // level 1. Without any levels, each item above restarts it.
    return other < level && (!own || other < own->restartLevel);
}

// Gives levels without a pattern the same form: a code below kLevels stands for the number of that
// level. Two levels that end in a full stop give the codes 0, 46, 1, 46, so the text can contain a
// 0 and must not be treated as ending there. The definition must have levels.
std::u16string CNumberingDef::getPattern(int32_t level) const {
    if (const std::optional<RefString>& pattern = getLevel(level)->pattern)
        return std::u16string(pattern->view());
    std::u16string text;
    for (int32_t shown = getChainStart(level); shown <= level; ++shown) {
        const CNumberingLevel& part = *getLevel(shown);
        text += part.prefix.view();
        if (part.format < NumberFormat::none)
            text += static_cast<char16_t>(shown);
        else if (part.format == NumberFormat::bullet && part.bulletChar != 0)
            text += part.bulletChar;
        text += part.suffix.view();
    }
    return text;
}

// Counters are indexed by level and must reach down to this one, or the label is empty. With 2 and
// 3 in decimal levels that end in a full stop, the chain gives "2.3.". The two flags have no
// effect on a pattern.
RefString CNumberingDef::buildLabel(int32_t level, std::span<const int32_t> counters, bool withFirstPrefix,
                                    bool withLastSuffix) const {
    RefString label;
    if (level < 0 || level >= static_cast<int32_t>(std::min(levels.size(), counters.size()))) return label;
    if (const std::optional<RefString>& pattern = levels[level].pattern) {
        const auto numberOf = [&](int32_t shown) {
            const NumberFormat format = getLevel(shown)->format;
            // Numbers from levels above are shown in their own format, unless this level wants
            // them all decimal: II.1 then becomes 2.1.
            return FormatNumber(counters[shown], levels[level].isAllDecimal ? AsDecimal(format) : format);
        };
        for (const char16_t code : pattern->view())
            label += code < std::min<size_t>(kLevels, counters.size()) ? numberOf(code) : RefString(code);
        return label;
    }
    const int32_t start = getChainStart(level);
    for (int32_t i = start; i <= level; ++i) {
        const RefString piece =
            levels[i].formatLabel(counters[i], i > start || withFirstPrefix, i < level || withLastSuffix);
        // An empty piece ends the label, so deeper levels of the chain do not show either.
        if (piece.isEmpty()) break;
        label += piece;
    }
    return label;
}

RefString CNumberingDef::buildItemLabel(int32_t level, std::span<const int32_t> numbers) const {
    const CNumberingLevel* look = getLevel(level);
    if (level < static_cast<int32_t>(levels.size())) return buildLabel(level, numbers);
    // A level deeper than the definition borrows the look of the first one but shows its own
    // number, without those above.
    return look ? look->formatLabel(numbers[level]) : RefString();
}

void CNumberingDef::applyLabelFonts(CWpDocument& document, CCharAttr& attr, bool keepFonts) const {
    attr.effects &= ~(kShadow | kUnderline);
    attr.shaded = 0;
    // In labelAttrMask this bit has the opposite meaning: set, the label keeps the effects of the text.
    uint32_t mask = labelAttrMask ^ kMaskPlain;
    // The order matters: the first font is set for both scripts, then the second replaces it for
    // Latin text.
    if ((mask & kMaskFonts) && !keepFonts) {
        attr.fontIdFar = attr.fontIdLatin = document.m_FontTable->addFontByName(fontName1);
    }
    if ((mask & kMaskFontLatin) && !keepFonts) {
        attr.fontIdLatin = document.m_FontTable->addFontByName(fontName2);
    }
    // The fonts have been dealt with by name. Left in the mask, these bits would let applyMasked
    // handle the fonts again, even when keepFonts is set.
    mask &= ~(kMaskFonts | kMaskFontLatin);
    if (mask) attr.applyMasked(labelAttr, mask);
}

// ---- Presets

namespace {

constexpr int32_t kHangingLabel = -400;
constexpr uint32_t kPresetLabelMask = kMaskFonts | kMaskFontLatin | kMaskPlain;

struct BulletPreset {
    int32_t number;
    char16_t bullet;  // in Wingdings
};
// These numbers and those of kNumbers must not overlap, since buildPreset searches both tables for
// the same number.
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

// A bullet preset has a single level, a number preset nine, each 400 further in than the one
// above. An unknown number gives a definition without levels, for which getLevel returns null.
CNumberingDef buildPreset(int32_t presetNumber, const RefString& fontName) {
    CNumberingDef definition;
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
            definition.levels.push_back({kHangingLabel,
                                         kLevelIndent * level,
                                         0,
                                         preset.format,
                                         preset.includePrevious && level > 0,
                                         {},
                                         preset.suffix});
        }
    }
    return definition;
}

// Treats signs that differ little from those of a preset as equal to them. Both rows must stay in
// the same order, as the place in one is the index in the other.
static char32_t AsPresetSign(char32_t sign) {
    constexpr std::u16string_view kOthers = u"•■✓", kPresets = u"●▪✔";
    const size_t at = kOthers.find(static_cast<char16_t>(sign));
    return at == kOthers.npos ? sign : kPresets[at];
}

// Returns 0 if no preset looks like this level. For numbers the format alone decides, so suffix
// and indents may differ.
int32_t findPreset(const CNumberingDef& definition, int32_t level) {
    const CNumberingLevel* look = definition.getLevel(level);
    if (!look || look->bulletPicture) return 0;
    if (look->format != NumberFormat::bullet) {
        const auto* preset = std::ranges::find(kNumbers, AsOwnFormat(look->format), &NumberPreset::format);
        return preset == std::end(kNumbers) ? 0 : preset->number;
    }
    // The same sign can have different codes in different fonts, so both sides are turned into
    // characters before they are compared.
    const SignTable font = SignsOfFont(FindFontId(definition.getBulletFont(level).view()));
    const char32_t sign = AsPresetSign(CharacterOfSign(font, look->bulletChar));
    const auto* preset = std::ranges::find_if(kBullets, [&](const BulletPreset& each) {
        return CharacterOfSign(kWingdingsSigns, each.bullet) == sign;
    });
    return preset == std::end(kBullets) ? 0 : preset->number;
}

// ---- Lists in the text

int32_t CNumberingTable::findOrAdd(const CNumberingDef& definition) {
    auto found = std::find(m_Definitions.begin(), m_Definitions.end(), definition);
    // Taken before append, while the iterator is still valid. For a new definition it equals the
    // old count.
    const auto index = static_cast<int32_t>(found - m_Definitions.begin());
    if (found == m_Definitions.end()) append(definition);
    return index;
}

const CNumberingDef* CNumberingTable::getAt(int32_t index) const {
    return index >= 0 && index < getCount() ? &m_Definitions[index] : nullptr;
}

// Widens a hanging indent that is too narrow for the label: letters of size 200 need 300 for a
// number and 250 for a bullet. A wider one stays, and an item that does not hang is not changed.
void giveRoomToSlideLabel(const CNumberingLevel& label, const CCharAttr& letters, CParaAttr& item) {
    const int32_t room = label.format < NumberFormat::none ? letters.size2 * 3 / 2 : letters.size2 * 5 / 4;
    if (item.firstIndent < 0) item.firstIndent = std::min(item.firstIndent, -room);
}

// The label must come first; a paragraph without one is no empty item.
bool IsEmptyItem(const CLine& line) {
    const auto isLabelOrEnd = [](const CTextChar& cell) {
        return IsListLabelChar(cell) || IsLineBreakChar(cell);
    };
    return line.getFirstChar() && IsListLabelChar(*line.getFirstChar()) &&
           std::ranges::all_of(line.m_Chars, isLabelOrEnd);
}

void setParagraphNumbering(CWpDocument& document, CLine& line, const CNumberingDef& definition, int level) {
    const CNumberingLevel* look = definition.getLevel(level);
    if (!look || level >= kLevels) return;
    if (!document.m_Numbering) document.m_Numbering = MakePart<CNumberingTable>();
    // One more than the index, so the ids of paragraphs begin at 1.
    const int32_t bulletId = document.m_Numbering->findOrAdd(definition) + 1;

    CLine* last = line.getParaLastLine();
    // Goes through all lines of the paragraph, whichever of them was passed, as each carries its
    // own attribute, id and level. The last one is found beforehand, so that the loop stops within
    // the paragraph.
    for (CLine* at = line.getParaFirstLine(); at; at = at == last ? nullptr : at->getNextLine()) {
        const CParaAttr& old = document.m_ParaAttrPool.get(at->m_nParaAttr);
        CParaAttr attr = old;
        // A level without an indent leaves the paragraph's own.
        if (look->leftIndent != 0) StartIndentOf(attr) = look->leftIndent;
        // A level with a left indent of 800 and none for the first line gets -800, so that its
        // label stands in the indent.
        const bool hangs = look->firstLineIndent == 0 && look->leftIndent > 0;
        attr.firstIndent = hangs ? -look->leftIndent : look->firstLineIndent;
        if (document.m_bSlides && attr.firstIndent < 0) {
            // On slides a wider hanging indent that the paragraph already has is kept, and is then
            // widened if the label needs more.
            attr.firstIndent = std::min(attr.firstIndent, old.firstIndent);
            if (const CTextChar* letter = line.getFirstTextChar())
                giveRoomToSlideLabel(*look, document.getCharAttr(*letter), attr);
        }
        at->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        at->m_nBulletId = bulletId;
        at->m_nLevel = static_cast<uint8_t>(level) & 15;
        at->m_bNeedsLayout = true;
    }
}

}  // namespace kx
