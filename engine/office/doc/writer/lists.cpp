#include "engine/office/doc/writer/lists.h"

#include <algorithm>

#include "engine/office/common/word_codes.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"

namespace kx::doc {

namespace {

constexpr size_t kMostLists = 2046;
constexpr uint32_t kFirstListId = 0x5C946295;

std::vector<uint8_t> BytesOf(const PropertyBuffer& buffer) {
    return {buffer.data().begin(), buffer.data().end()};
}

// A space at the label's end may be a part of its text, which the definition knows if it came from a file.
ListLevel::Follower FollowerOf(const CNumberingLevel& inModel, std::u16string_view label) {
    if (inModel.separator) label = {&*inModel.separator, 1};
    return label.ends_with(u'\t')  ? ListLevel::tab
           : label.ends_with(u' ') ? ListLevel::space
                                   : ListLevel::nothing;
}

std::u16string_view Trimmed(std::u16string_view label) {
    return label.substr(0, label.find_last_not_of(u"\t ") + 1);
}

size_t LevelOf(const CLine& item) { return std::min<size_t>(item.m_nLevel, ListLevel::kCount - 1); }

// Reads the numbers of the levels in the pattern, as far as they are digits in the label.
template <typename Numbers>
Numbers ReadNumbers(std::u16string_view label, std::u16string_view pattern, Numbers numbers) {
    const auto isDigit = [](char16_t code) { return code >= u'0' && code <= u'9'; };
    for (const char16_t code : pattern) {
        const bool isNumber = code < numbers.size();
        if (label.empty() || (isNumber ? !isDigit(label.front()) : label.front() != code)) break;
        int32_t number = 0;
        do {
            if (isNumber) number = std::min(number * 10 + (label.front() - u'0'), int32_t{INT16_MAX});
            label.remove_prefix(1);
        } while (isNumber && !label.empty() && isDigit(label.front()));
        if (isNumber) numbers[code] = number;
    }
    return numbers;
}

ListLevel EncodeLevel(const CNumberingDef& definition, int32_t index) {
    const CNumberingLevel& own = *definition.getLevel(index);
    ListLevel level{
        .nfc = NfcOf(own.format), .text = definition.getPattern(index), .fLegal = own.isAllDecimal};
    level.fNoRestart = own.restartLevel < index;
    if (level.fNoRestart) level.ilvlRestartLim = own.restartLevel;
    level.jc = CodeOfValue(kAlignments, own.align);
    PropertyBuffer indents;
    EncodeIndents(WrapSub(definition.getIndentOfLevel(index), std::min(own.firstLineIndent, 0)),
                  own.firstLineIndent, indents);
    level.grpprlPapx = BytesOf(indents);
    return level;
}

// The format of a level is that of its first label that differs from the end of its paragraph.
void encodeListLevelChpx(const CWpDocument& document, const ListItem& item, const CNumberingLevel& inModel,
                         ListLevel& level) {
    if (!level.grpprlChpx.empty()) return;
    PropertyBuffer look;
    encodeCharProps(item.lookInFile, look, item.markInFile);
    level.ixchFollow = FollowerOf(inModel, item.label);
    if (level.nfc == NfcOf(NumberFormat::bullet)) {
        level.text = Trimmed(item.label);
        const int32_t font = item.lookInFile.fontIdLatin;
        look.add(sprmCRgFtc0, font).add(sprmCRgFtc2, font);
        for (char16_t& code : level.text) code = CharInFile(document, code, item.look);
    }
    level.grpprlChpx = BytesOf(look);
}

}  // namespace

std::optional<uint16_t> FileLists::findFor(const FileNumbers& numbers, const CLine& item,
                                           std::u16string_view label, bool isSymbol) {
    const auto known = numbers.listsOfItems.find(item.m_nBulletId);
    if (known == numbers.listsOfItems.end()) return {};
    std::vector<uint16_t> lists = known->second;
    const auto last = m_last.try_emplace(item.m_nBulletId, lists.front()).first;
    lists.insert(lists.begin(), last->second);
    const auto fits = [&](uint16_t ilfo) {
        const word::ListInstance& list = numbers.lists.at(ilfo);
        if (item.m_nLevel >= list.levels.size() || !list.levels[item.m_nLevel]) return false;
        if (isSymbol && list.levels[item.m_nLevel]->font.empty()) return false;
        if (!Trimmed(label).empty()) return m_counters.continueWith(list, item.m_nLevel, label);
        m_counters.next(list, item.m_nLevel);  // it has got none yet
        return true;
    };
    const auto found = std::ranges::find_if(lists, fits);
    return found == lists.end() ? std::nullopt : std::optional(last->second = *found);
}

std::optional<uint16_t> FileLists::findListOf(const FileNumbers& numbers, int32_t bulletId) {
    const auto known = numbers.listsOfItems.find(bulletId);
    return known == numbers.listsOfItems.end() ? std::nullopt : std::optional(known->second.front());
}

ListWriter::Family& ListWriter::familyOf(TextPart part, const CNumberingDef& definition,
                                         const std::optional<Bullet>& bullet) {
    const auto [known, isNew] = m_familyIndexes.try_emplace({part, &definition, bullet});
    if (isNew) {
        const auto isOther = [&](const Bullet& used) {
            return used.level == bullet->level && used != *bullet;
        };
        const auto same = [&](const Family& family) {
            return family.part == part && family.definition->levels == definition.levels &&
                   (!bullet || std::ranges::none_of(family.bullets, isOther));
        };
        known->second = static_cast<size_t>(std::ranges::find_if(m_families, same) - m_families.begin());
        if (known->second == m_families.size())
            m_families.emplace_back(Family{part, &definition}).numbers.fill(1);
        if (bullet) m_families[known->second].bullets.insert(*bullet);
    }
    return m_families[known->second];
}

// The numbers with which the definition produces the item's label. Those of its parents may be of no item
// before it, as in a list that begins with 3.1.
std::optional<ListWriter::Numbers> ListWriter::findNumbers(const Family& family, size_t level,
                                                           const ListItem& item) const {
    const CNumberingDef& definition = *family.definition;
    const auto index = static_cast<int32_t>(level);
    const int32_t next = family.next[level].value_or(1);
    Numbers counted = family.numbers;
    if (definition.getLevel(index)->format == NumberFormat::bullet) {
        counted[level] = next;
        return counted;
    }
    for (Numbers numbers : {counted, ReadNumbers(item.label, definition.getPattern(index), counted)})
        for (int32_t number : {item.line.m_nOutlineOrder, next, 1}) {
            numbers[level] = number;
            const RefString label = definition.buildLabel(index, numbers);
            if (number >= 0 && number <= INT16_MAX && Trimmed(label.view()) == Trimmed(item.label))
                return numbers;
        }
    return {};
}

uint32_t ListWriter::newListId() const {
    const auto isUsed = [](const ListTables& tables, uint32_t id) {
        return std::ranges::count(tables.definitions, id, &ListDefinition::lsid) != 0;
    };
    uint32_t id = kFirstListId + static_cast<uint32_t>(m_tables.definitions.size());
    while (isUsed(m_tables, id) || (m_inFile && isUsed(*m_inFile, id))) ++id;
    return id;
}

// Of a level without items, whose format is not known.
void ListWriter::encodeBulletFont(const RefString& font, ListLevel& level) const {
    const int32_t inFile = m_fontInFile(m_document.m_FontTable->addFontByName(font));
    PropertyBuffer look;
    level.grpprlChpx = BytesOf(look.add(sprmCRgFtc0, inFile).add(sprmCRgFtc2, inFile));
    if (IsSymbolFont(font.view()))
        for (char16_t& code : level.text) code = SymbolCharHigh(code);
}

void ListWriter::beginList(Family& family, size_t level, std::u16string_view label) {
    const uint32_t id = newListId();
    ListDefinition& list = m_tables.definitions.emplace_back();
    list.lsid = id;
    for (size_t index = 0; index < ListLevel::kCount; ++index) {
        list.levels.push_back(EncodeLevel(*family.definition, static_cast<int32_t>(index)));
        const CNumberingLevel& inModel = *family.definition->getLevel(static_cast<int32_t>(index));
        if (const RefString font = family.definition->getBulletFont(static_cast<int32_t>(index));
            !font.isEmpty())
            encodeBulletFont(font, list.levels.back());
        list.levels.back().ixchFollow = FollowerOf(inModel, label);
        if (index <= level) list.levels.back().iStartAt = family.numbers[index];
    }
    m_tables.overrides.push_back({m_tables.definitions.size() - 1});
    family.ilfo = static_cast<uint16_t>(m_tables.overrides.size());
    family.next = {};
    for (size_t below = level + 1; below < ListLevel::kCount; ++below)
        family.next[below] = list.levels[below].iStartAt;
}

const CNumberingDef* ListWriter::definitionOf(const CLine& item) const {
    const CNumberingDef* definition =
        m_document.m_Numbering ? m_document.m_Numbering->getAt(item.m_nBulletId - 1) : nullptr;
    return definition && !definition->levels.empty() ? definition : nullptr;
}

std::optional<uint16_t> ListWriter::findListOf(TextPart part, int32_t bulletId) const {
    const CNumberingDef* definition =
        m_document.m_Numbering ? m_document.m_Numbering->getAt(bulletId - 1) : nullptr;
    const auto family = std::ranges::find_if(m_families, [&](const Family& each) {
        return definition && each.ilfo != 0 && each.part == part &&
               each.definition->levels == definition->levels;
    });
    if (family == m_families.end()) return {};
    return static_cast<uint16_t>((m_inFile ? m_inFile->overrides.size() : 0) + family->ilfo);
}

void ListWriter::noteItemOfFile(TextPart part, const CLine& item) {
    const CNumberingDef* definition = definitionOf(item);
    if (!definition) return;
    Family& family = familyOf(part, *definition, {});
    const size_t level = LevelOf(item);
    family.numbers[level] = item.m_nOutlineOrder;
    for (size_t below = level + 1; below < ListLevel::kCount; ++below)
        if (definition->restartsAfter(static_cast<int32_t>(below), static_cast<int32_t>(level))) {
            family.numbers[below] = 1;
            family.next[below].reset();
        }
}

void ListWriter::startHeader() {
    for (Family& family : m_families)
        if (family.part == TextPart::headers || family.part == TextPart::headerTextBoxes) {
            family.numbers.fill(1);
            family.next = {};
        }
}

bool ListWriter::applyListToParagraph(const ListItem& item, PropertyBuffer& papx) {
    const CNumberingDef* definition = definitionOf(item.line);
    if (!definition || Trimmed(item.label).empty()) return false;
    const size_t level = LevelOf(item.line);
    const CNumberingLevel& inModel = *definition->getLevel(static_cast<int32_t>(level));
    const bool isBullet = inModel.format == NumberFormat::bullet;
    std::optional<Bullet> bullet;
    if (isBullet) bullet = {level, std::u16string(Trimmed(item.label)), item.lookInFile.fontIdLatin};
    Family& family = familyOf(item.part, *definition, bullet);
    const std::optional<Numbers> numbers = findNumbers(family, level, item);
    if (!numbers) return false;

    const int32_t number = (*numbers)[level];
    const bool hasSameParents =
        std::equal(numbers->begin(), numbers->begin() + level, family.numbers.begin());
    family.numbers = *numbers;
    if (family.ilfo == 0 || !hasSameParents || (!isBullet && family.next[level] != number)) {
        if ((m_inFile ? m_inFile->overrides.size() : 0) + m_tables.overrides.size() >= kMostLists)
            return false;
        beginList(family, level, item.label);
    }
    std::vector<ListLevel>& levels = m_tables.definitions[family.ilfo - 1].levels;
    if (m_usedLevels.emplace(family.ilfo, level).second) levels[level].grpprlChpx.clear();
    encodeListLevelChpx(m_document, item, inModel, levels[level]);
    family.next[level] = number + 1;
    // A parent that no item has counted yet, such as the second level before 1.1.1.
    for (size_t above = 0; above < level; ++above)
        if (family.next[above] == (*numbers)[above]) family.next[above].reset();
    for (size_t below = level + 1; below < ListLevel::kCount; ++below)
        if (definition->restartsAfter(static_cast<int32_t>(below), static_cast<int32_t>(level)))
            family.numbers[below] = *(family.next[below] = levels[below].iStartAt);
    const size_t before = m_inFile ? m_inFile->overrides.size() : 0;
    papx.add(sprmPIlvl, static_cast<int64_t>(level))
        .add(sprmPIlfo, static_cast<int64_t>(before + family.ilfo));
    return true;
}

}  // namespace kx::doc
