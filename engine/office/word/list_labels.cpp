#include "engine/office/word/list_labels.h"

#include <algorithm>

#include "engine/common/text/scripts.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx::word {

namespace {

constexpr uint8_t kImportedPreset = 11;

// The model makes a label of several numbers by joining the labels of their levels.
CNumberingLevel ConvertLevel(const LevelFormat& level, const CNumberingLevel* above) {
    const LabelPattern& pattern = level.pattern;
    CNumberingLevel converted;
    converted.firstLineIndent = level.firstLine;
    converted.leftIndent = level.left + std::min(level.firstLine, 0);
    converted.format = level.format;
    if (level.format == NumberFormat::bullet) {
        converted.bulletChar = pattern.texts.front()[0];
    } else if (pattern.levels.empty()) {
        converted.format = NumberFormat::none;
        converted.prefix = RefString(pattern.texts.front());
    } else {
        std::u16string_view prefix = pattern.texts[pattern.levels.size() - 1];
        converted.includePrevious = above && pattern.levels.size() > 1;
        if (converted.includePrevious && prefix.starts_with(above->suffix.view()))
            prefix.remove_prefix(above->suffix.view().size());
        converted.prefix = RefString(prefix);
        converted.suffix = RefString(pattern.texts.back());
    }
    return converted;
}

}  // namespace

void LabelPattern::addCharacter(char16_t code) { texts.back() += WithoutSymbolArea(code); }

void LabelPattern::addNumberOf(int32_t level) {
    levels.push_back(level);
    texts.emplace_back();
}

void ListLabels::addLabel(const ListInstance& list, int32_t level, CCharAttr look, CLine& line) {
    const LevelFormat& format = *list.levels[level];
    if (format.format == NumberFormat::bullet) look.fontIdFar = look.fontIdLatin;
    look.subKind = kListLabel;
    const int32_t labelAttr = m_document.m_CharAttrPool.findOrAdd(look);

    count(list, level, line);
    std::u16string label = labelText(list, level);
    if (format.follower) label += format.follower;
    for (char16_t code : label) line.m_Chars.add({labelAttr, code});
    line.m_nLevel = static_cast<uint8_t>(level);
    line.m_nBulletId = definitionId(list, labelAttr);
}

void ListLabels::count(const ListInstance& list, int32_t level, CLine& line) {
    Counters& counters = m_counters[list.definition];
    const LevelFormat& format = *list.levels[level];
    const bool isFirstOfInstance = m_usedLevels.emplace(&list, level).second;
    line.m_bRestartsNumbering = !counters[level] || (isFirstOfInstance && format.restarts);
    counters[level] = line.m_bRestartsNumbering ? format.start : WrapAdd(*counters[level], 1);
    line.m_nOutlineOrder = *counters[level];
    std::fill(counters.begin() + level + 1, counters.end(), std::nullopt);
}

std::u16string ListLabels::labelText(const ListInstance& list, int32_t level) {
    const LabelPattern& pattern = list.levels[level]->pattern;
    std::u16string label = pattern.texts.front();
    for (size_t i = 0; i < pattern.levels.size(); ++i) {
        if (const std::optional<LevelFormat>& shown = list.levels[pattern.levels[i]]) {
            std::optional<int32_t>& counter = m_counters[list.definition][pattern.levels[i]];
            if (!counter) counter = shown->start;
            label += FormatNumber(*counter, shown->format).view();
        }
        label += pattern.texts[i + 1];
    }
    return label;
}

int32_t ListLabels::definitionId(const ListInstance& list, int32_t labelAttr) {
    auto [known, isNew] = m_definitionIds.try_emplace({&list, labelAttr});
    if (!isNew) return known->second;

    CNumberingDef definition;
    definition.presetNumber = kImportedPreset;
    definition.labelAttrMask = kMaskPlain | kMaskFonts | kMaskFontLatin;
    definition.labelAttr = m_document.m_CharAttrPool.get(labelAttr);
    definition.fontName1 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdFar)->faceName;
    definition.fontName2 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdLatin)->faceName;
    for (const std::optional<LevelFormat>& level : list.levels) {
        const CNumberingLevel* above = definition.levels.empty() ? nullptr : &definition.levels.back();
        definition.levels.push_back(level ? ConvertLevel(*level, above) : CNumberingLevel());
    }
    return known->second = m_document.m_Numbering->findOrAdd(definition) + 1;
}

}  // namespace kx::word
