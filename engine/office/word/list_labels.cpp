#include "engine/office/word/list_labels.h"

#include <algorithm>

#include "engine/office/common/word_codes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx::word {

namespace {

constexpr uint8_t kImportedPreset = 11;

std::u16string NumberIn(const LevelFormat& level, int32_t number, bool isDecimal) {
    return std::u16string(FormatNumber(number, isDecimal ? AsDecimal(level.format) : level.format).view());
}

// In the model, a label with several numbers consists of the labels of their levels, as far as these agree.
CNumberingLevel ConvertLevel(const LevelFormat& level, const CNumberingLevel* above) {
    const LabelPattern& pattern = level.pattern;
    CNumberingLevel converted;
    converted.firstLineIndent = level.firstLine;
    converted.leftIndent = level.left + std::min(level.firstLine, 0);
    converted.format = level.format;
    converted.align = level.align;
    converted.separator = level.follower;
    converted.restartLevel = static_cast<uint8_t>(std::clamp(level.restartLevel, 0, kListLevelCount));
    if (level.format == NumberFormat::bullet) {
        converted.bulletChar = pattern.texts.front()[0];
        converted.bulletFont = RefString(level.font);
    } else if (pattern.levels.empty()) {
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

std::u16string LabelPattern::text() const {
    std::u16string text = texts.front();
    for (size_t i = 0; i < levels.size(); ++i) text += static_cast<char16_t>(levels[i]) + texts[i + 1];
    return text;
}

void LabelPattern::addCharacter(char16_t code) { texts.back() += SymbolCharInModel(code); }

void LabelPattern::addNumberOf(int32_t level) {
    levels.push_back(level);
    texts.emplace_back();
}

void ListLabels::addLabel(const ListInstance& list, int32_t level, CCharAttr look, CLine& line) {
    const LevelFormat& format = *list.levels[level];
    if (format.format == NumberFormat::bullet) look.fontIdFar = look.fontIdLatin;
    look.subKind = kListLabel;
    const int32_t labelAttr = m_document.m_CharAttrPool.findOrAdd(look);

    const ListCounters::Item item = m_counters.next(list, level);
    line.m_bRestartsNumbering = item.restarts;
    line.m_nOutlineOrder = item.number;
    std::u16string label = item.label;
    if (format.follower) label += format.follower;
    for (char16_t code : label) line.m_Chars.add({labelAttr, code});
    line.m_nLevel = static_cast<uint8_t>(level);
    line.m_nBulletId = definitionId(list, format.format == NumberFormat::bullet ? labelAttr : 0, labelAttr);
}

// The first item below a number begins with 1 anyway. So it goes on with those before it once that is
// deleted.
bool ListCounters::isBelowItem(const ListInstance& list, int32_t level) const {
    const auto last = m_lastItems.find(list.definition);
    if (last == m_lastItems.end() || last->second.first != &list || last->second.second >= level)
        return false;
    const std::optional<LevelFormat>& above = list.levels[last->second.second];
    return above && above->format < NumberFormat::none;
}

ListCounters::Item ListCounters::next(const ListInstance& list, int32_t level) {
    Counters& counters = m_counters[list.definition];
    const LevelFormat& format = *list.levels[level];
    const bool isFirstOfInstance = m_usedLevels.emplace(&list, level).second;
    Item item{.restarts = !counters[level] || (isFirstOfInstance && format.restarts)};
    const bool isBelowLast = isBelowItem(list, level) && format.start == 1 && !format.restarts;
    m_lastItems[list.definition] = {&list, level};
    item.number = item.restarts ? format.start : WrapAdd(*counters[level], 1);
    counters[level] = item.number;
    for (int32_t above = 0; above < level; ++above) {  // it begins these, too
        if (!list.levels[above] || counters[above]) continue;
        counters[above] = list.levels[above]->start;
        m_usedLevels.emplace(&list, above);
    }
    for (int32_t below = level + 1; below < kListLevelCount; ++below)
        if (!list.levels[below] || level < list.levels[below]->restartLevel) counters[below].reset();

    const LabelPattern& pattern = format.pattern;
    item.label = pattern.texts.front();
    for (size_t i = 0; i < pattern.levels.size(); ++i) {
        if (const std::optional<LevelFormat>& shown = list.levels[pattern.levels[i]])
            item.label +=
                NumberIn(*shown, counters[pattern.levels[i]].value_or(shown->start), format.isAllDecimal);
        item.label += pattern.texts[i + 1];
    }
    if (isBelowLast) item.restarts = false;
    return item;
}

bool ListCounters::continueWith(const ListInstance& list, int32_t level, std::u16string_view label) {
    const Counters before = m_counters[list.definition];
    std::array<bool, kListLevelCount> areUsed;
    for (int32_t each = 0; each < kListLevelCount; ++each)
        areUsed[each] = m_usedLevels.contains({&list, each});
    const auto trimmed = [](std::u16string_view text) {
        return text.substr(0, text.find_last_not_of(u" \t") + 1);
    };
    if (trimmed(next(list, level).label) == trimmed(label)) return true;
    m_counters[list.definition] = before;
    for (int32_t each = 0; each < kListLevelCount; ++each)
        if (!areUsed[each]) m_usedLevels.erase({&list, each});
    return false;
}

// Items that are counted together have one definition, whatever their levels look like. Bullets are not
// counted, and differ in their fonts.
int32_t ListLabels::definitionId(const ListInstance& list, int32_t bulletAttr, int32_t labelAttr) {
    auto [known, isNew] = m_definitionIds.try_emplace({&list, bulletAttr});
    if (!isNew) return known->second;

    CNumberingDef definition;
    definition.presetNumber = kImportedPreset;
    definition.labelAttrMask = kMaskPlain | kMaskFonts | kMaskFontLatin;
    definition.labelAttr = m_document.m_CharAttrPool.get(labelAttr);
    definition.fontName1 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdFar)->faceName;
    definition.fontName2 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdLatin)->faceName;
    // Simple lists have one level only: those below it are as the last one.
    const auto last = std::ranges::find_if(list.levels.rbegin(), list.levels.rend(),
                                           [](const auto& level) { return level.has_value(); });
    for (const std::optional<LevelFormat>& level : std::ranges::subrange(list.levels.begin(), last.base())) {
        const CNumberingLevel* above = definition.levels.empty() ? nullptr : &definition.levels.back();
        definition.levels.push_back(level ? ConvertLevel(*level, above) : CNumberingLevel());
        if (!level || level->format == NumberFormat::bullet) continue;
        const std::u16string pattern = level->pattern.text();
        CNumberingLevel& own = definition.levels.back();
        own.isAllDecimal = level->isAllDecimal;
        if (own.isAllDecimal ||
            definition.getPattern(static_cast<int32_t>(definition.levels.size()) - 1) != pattern)
            own.pattern = RefString(pattern);
    }
    CNumberingTable& table = *m_document.m_Numbering;
    int32_t& shared = m_sharedIds[{list.definition, bulletAttr}];
    const CNumberingDef* same = table.getAt(shared - 1);
    if (!same || same->levels != definition.levels) {
        table.append(definition);
        shared = table.getCount();
    }
    return known->second = shared;
}

}  // namespace kx::word
