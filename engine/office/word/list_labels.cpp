/*
 * Converts list levels of a file to the model and gives list paragraphs their labels. ListInstance
 * collects the levels, ListCounters counts the items, and ListLabels writes the label into a line
 * and finds the model definition it refers to. Two sets of counters run side by side: one by the
 * file's definition, which makes the label, and one by the model's, which tells whether a line
 * must restart its numbering. Instances are told apart by address, so they must not move.
 */
#include "engine/office/word/list_labels.h"

#include <algorithm>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"

namespace kx::word {

namespace {

constexpr uint8_t kImportedPreset = 11;

// In the model, a label with several numbers consists of the labels of their levels, as far as these agree.
void SplitPattern(std::u16string_view pattern, const CNumberingLevel* above, CNumberingLevel& level) {
    // The length is given because the text begins with a zero character, which would end it
    // otherwise. Codes 0 to 8 stand for the numbers of the levels.
    constexpr std::u16string_view kNumbers(u"\0\1\2\3\4\5\6\7\10", kListLevelCount);
    const size_t last = pattern.find_last_of(kNumbers);
    if (last == pattern.npos) {
        level.prefix = RefString(pattern);
        return;
    }
    std::u16string_view prefix = pattern.substr(0, last);
    const size_t before = prefix.find_last_of(kNumbers);
    level.includePrevious = above && before != prefix.npos;
    if (before != prefix.npos) prefix.remove_prefix(before + 1);
    // What the level above puts after its number comes with its label. With "." as that suffix,
    // the pattern 0 "." 1 "." leaves an empty prefix and the suffix ".".
    if (level.includePrevious && prefix.starts_with(above->suffix.view()))
        prefix.remove_prefix(above->suffix.view().size());
    level.prefix = RefString(prefix);
    level.suffix = RefString(pattern.substr(last + 1));
}

CNumberingLevel ConvertLevel(const LevelFormat& level, const CNumberingLevel* above) {
    CNumberingLevel converted;
    converted.firstLineIndent = level.firstLine;
    // A hanging first line moves the left indent out: 720 with a first line of -360 gives 360. A
    // positive first line leaves it at 720.
    converted.leftIndent = level.left + std::min(level.firstLine, 0);
    converted.format = level.format;
    converted.align = level.align;
    converted.separator = level.follower;
    converted.restartLevel = static_cast<uint8_t>(std::clamp(level.restartLevel, 0, kListLevelCount));
    converted.start = level.start;
    converted.isAllDecimal = level.isAllDecimal;
    if (level.format == NumberFormat::bullet) {
        // Only the first character of a bullet's text is kept; an empty text gives 0.
        converted.bulletChar = level.pattern[0];
        converted.bulletFont = RefString(level.font);
    } else {
        SplitPattern(level.pattern, above, converted);
    }
    return converted;
}

// Instances may begin with other numbers, which their items have.
bool HaveSameLabels(const CNumberingDef& a, const CNumberingDef& b) {
    // `one` is a copy, so that its start can be made equal before all the rest is compared.
    return std::ranges::equal(a.levels, b.levels, [](CNumberingLevel one, const CNumberingLevel& other) {
        one.start = other.start;
        return one == other;
    });
}

}  // namespace

void ListInstance::addLevel(int32_t level, const LevelFormat& format) {
    // Levels must be added in ascending order, since this cuts off those from `level` on. Skipped
    // levels are filled with default ones, whose bits in `levels` stay unset.
    inModel.levels.resize(level);  // simple lists have one level only: those below it are as the last one
    const CNumberingLevel* above = level > 0 ? &inModel.levels.back() : nullptr;
    CNumberingLevel& own = inModel.levels.emplace_back(ConvertLevel(format, above));
    // The split is checked by building the pattern again. If that gives another one, the file's
    // own pattern is kept beside the parts.
    if (own.isAllDecimal || inModel.getPattern(level) != format.pattern)
        own.pattern = RefString(format.pattern);
    levels.set(level);
    restarts.set(level, format.restarts);
}

ListCounters::Item ListCounters::next(const ListInstance& list, int32_t level) {
    ListCounter& counter = m_counters[list.definition];
    // If an instance's first item is on level 1 and level 0 has not begun, level 0 counts as used
    // too. A later item there then continues instead of restarting.
    for (int32_t above = 0; above < level; ++above)  // it begins these, too
        if (!counter.hasBegun(above)) m_usedLevels.emplace(&list, above);
    // The insertion must come first in the condition: it has to mark the level as used even if the
    // instance does not restart there.
    Item item{.restarts = m_usedLevels.emplace(&list, level).second && list.restarts[level]};
    item.number = counter.count(list.inModel, level,
                                item.restarts ? std::optional(list.inModel.getStart(level)) : std::nullopt);
    item.label = list.inModel.buildLabel(level, counter.numbers(list.inModel)).view();
    return item;
}

bool ListCounters::continueWith(const ListInstance& list, int32_t level, std::u16string_view label) {
    const auto trimmed = [](std::u16string_view text) {
        return text.substr(0, text.find_last_not_of(u" \t") + 1);
    };
    // The item is counted on trial, so the state is saved first. next() marks levels up to `level`
    // only, hence these are enough to undo it.
    const ListCounter before = m_counters[list.definition];
    std::bitset<kListLevelCount> used;
    for (int32_t each = 0; each <= level; ++each) used.set(each, m_usedLevels.contains({&list, each}));
    if (trimmed(next(list, level).label) == trimmed(label)) return true;
    m_counters[list.definition] = before;
    for (int32_t each = 0; each <= level; ++each)
        if (!used[each]) m_usedLevels.erase({&list, each});
    return false;
}

bool ListCounters::followsInModel(int32_t listId, const CNumberingDef& list, int32_t level, int32_t number) {
    // The trial runs on a copy. The real counter then gets the item's actual number, whether it
    // follows or not, so that the next item is compared with what the line shows. A list without
    // an item on its first level never follows.
    ListCounter& counter = m_inModel[listId];
    ListCounter counted = counter;
    const bool follows = counter.hasBegun(0) && counted.count(list, level) == number;
    counter.count(list, level, number);
    return follows;
}

void ListLabels::addLabel(const ListInstance& list, int32_t level, CCharAttr look, CLine& line) {
    const CNumberingLevel& format = list.inModel.levels[level];
    if (format.format == NumberFormat::bullet) look.fontIdFar = look.fontIdLatin;
    const int32_t labelAttr = m_document.m_CharAttrPool.findOrAdd(look);

    const ListCounters::Item item = m_counters.next(list, level);
    std::u16string label = item.label;
    if (*format.separator) label += *format.separator;
    for (char16_t code : label)
        line.m_Chars.add(CTextChar::make(code, labelAttr, CharKind::text, kListLabel));
    line.m_nLevel = static_cast<uint8_t>(level);
    line.m_nOutlineOrder = item.number;
    // Needs the item to be counted already, as a new definition takes over the numbers reached so
    // far. The result counts from 1, hence the subtraction below.
    line.m_nBulletId = definitionId(list, level, labelAttr);
    const CNumberingDef& definition = *m_document.m_Numbering->getAt(line.m_nBulletId - 1);
    const bool follows = m_counters.followsInModel(line.m_nBulletId, definition, level, item.number);
    line.m_bRestartsNumbering = !follows || (item.restarts && level == 0);
}

// Items that are counted together have one definition, whatever their levels look like. Bullets are not
// counted, and differ in their fonts.
int32_t ListLabels::definitionId(const ListInstance& list, int32_t level, int32_t labelAttr) {
    const bool isBullet = list.inModel.levels[level].format == NumberFormat::bullet;
    const int32_t bulletAttr = isBullet ? labelAttr : 0;
    // Later items of the instance return here with the number stored at the end of this method.
    // For bullets the attribute is part of the key.
    auto [known, isNew] = m_definitionIds.try_emplace({&list, bulletAttr});
    if (!isNew) return known->second;

    CNumberingDef definition = list.inModel;
    definition.presetNumber = kImportedPreset;
    definition.labelAttrMask = kMaskPlain | kMaskFonts | kMaskFontLatin;
    definition.labelAttr = m_document.m_CharAttrPool.get(labelAttr);
    definition.fontName1 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdFar)->faceName;
    definition.fontName2 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdLatin)->faceName;
    definition.beginBelow(level, m_counters.numbers(list));
    CNumberingTable& table = *m_document.m_Numbering;
    // Instances of one file definition share a model definition while only their starts differ.
    // Otherwise a new one is appended and replaces the shared number, so later instances are
    // compared with the latest.
    int32_t& shared = m_sharedIds[{list.definition, bulletAttr}];
    const CNumberingDef* same = table.getAt(shared - 1);
    if (!same || !HaveSameLabels(*same, definition)) {
        table.append(definition);
        shared = table.getCount();
    }
    return known->second = shared;
}

}  // namespace kx::word
