/*
 * Gives paragraphs their list and level, and counts along with the reader so that the labels come
 * out the same. FileLists tries to keep an item in a list that the file already has. ListWriter
 * makes new ones: it groups definitions into families, and each family has a current list that is
 * replaced when an item's numbers do not fit. The format of a level is filled in from its items as
 * they come, so the tables are complete only after the last paragraph. Items must be passed in the
 * order of the text, because both classes carry their counts from one call to the next.
 */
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

// For a label of only tabs and spaces the search returns npos, and npos + 1 is 0, so the result is
// empty.
std::u16string_view Trimmed(std::u16string_view label) {
    return label.substr(0, label.find_last_not_of(u"\t ") + 1);
}

// Items deeper than the format allows share its last level.
size_t LevelOf(const CLine& item) { return std::min<size_t>(item.m_nLevel, ListLevel::kCount - 1); }

ListLevel EncodeLevel(const CNumberingDef& definition, int32_t index) {
    const CNumberingLevel& own = definition.levels[index];
    ListLevel level{
        .nfc = NfcOf(own.format), .text = definition.getPattern(index), .fLegal = own.isAllDecimal};
    // A limit is stored only if it is below the level itself: level 2 with a restartLevel of 1
    // gets the limit 1, and with 2 it restarts as usual.
    level.fNoRestart = own.restartLevel < index;
    if (level.fNoRestart) level.ilvlRestartLim = own.restartLevel;
    level.jc = CodeOfValue(kAlignments, own.align);
    PropertyBuffer indents;
    // As in encodeParaProps, a hanging first line is taken off the indent: 360 with -360 gives a
    // start of 720.
    EncodeIndents(WrapSub(definition.getIndentOfLevel(index), std::min(own.firstLineIndent, 0)),
                  own.firstLineIndent, indents);
    level.grpprlPapx = BytesOf(indents);
    return level;
}

// The format of a level is that of its first label that differs from the end of its paragraph.
void encodeListLevelChpx(const CWpDocument& document, const ListItem& item, const CNumberingLevel& inModel,
                         ListLevel& level) {
    // Once a level has a format, later items leave it alone. applyListToParagraph empties it
    // before the first item of the level, so that this item can set it.
    if (!level.grpprlChpx.empty()) return;
    PropertyBuffer look;
    encodeCharProps(item.lookInFile, look, item.markInFile);
    level.ixchFollow = FollowerOf(inModel, item.label);
    if (level.nfc == NfcOf(NumberFormat::bullet)) {
        level.text = Trimmed(item.label);
        const int32_t font = item.lookInFile.fontIdLatin;
        // Written even if the paragraph mark has the same font, since the bullet's character has
        // its meaning only in this one.
        look.add(sprmCRgFtc0, font).add(sprmCRgFtc2, font);
        for (char16_t& code : level.text) code = SignWithHighCode(document, code, item.look);
    }
    level.grpprlChpx = BytesOf(look);
}

}  // namespace

std::optional<uint16_t> FileLists::findFor(const FileNumbers& numbers, const CLine& item,
                                           std::u16string_view label, bool isSymbol) {
    const auto known = numbers.listsOfItems.find(item.m_nBulletId);
    if (known == numbers.listsOfItems.end()) return {};
    // A copy, because the list that the last such item used is put in front and tried first. For
    // the first item that is simply the first list.
    std::vector<uint16_t> lists = known->second;
    const auto last = m_last.try_emplace(item.m_nBulletId, lists.front()).first;
    lists.insert(lists.begin(), last->second);
    const auto fits = [&](uint16_t ilfo) {
        const word::ListInstance& list = numbers.lists.at(ilfo);
        // Checked before the counters are touched, so a list without this level is not counted on.
        if (item.m_nLevel >= list.levels.size() || !list.levels[item.m_nLevel]) return false;
        if (isSymbol && list.inModel.levels[item.m_nLevel].bulletFont.isEmpty()) return false;
        if (!Trimmed(label).empty()) return m_counters.continueWith(list, item.m_nLevel, label);
        m_counters.next(list, item.m_nLevel);  // it has got none yet
        return true;
    };
    const auto found = std::ranges::find_if(lists, fits);
    // The list that fits is also remembered for the next item with this id.
    return found == lists.end() ? std::nullopt : std::optional(last->second = *found);
}

std::optional<uint16_t> FileLists::findListOf(const FileNumbers& numbers, int32_t bulletId) {
    const auto known = numbers.listsOfItems.find(bulletId);
    return known == numbers.listsOfItems.end() ? std::nullopt : std::optional(known->second.front());
}

// The map finds the family of a known combination at once, and a new one is compared with all
// families. Definitions with equal levels share a family unless it has another bullet on the same
// level: a dot and a dash on level 0 need two, but a dash on level 1 can join the dot. The
// reference holds only until the next family is added, as the vector may move; the map therefore
// keeps indexes.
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
        // If no family fits, this is the size of the vector, which is the index of the one added
        // next.
        known->second = static_cast<size_t>(std::ranges::find_if(m_families, same) - m_families.begin());
        if (known->second == m_families.size()) m_families.emplace_back(Family{part, &definition});
        if (bullet) m_families[known->second].bullets.insert(*bullet);
    }
    return m_families[known->second];
}

uint32_t ListWriter::newListId() const {
    const auto isUsed = [](const ListTables& tables, uint32_t id) {
        return std::ranges::count(tables.definitions, id, &ListDefinition::lsid) != 0;
    };
    // Counting from the number of new definitions usually finds a free id at once; the loop steps
    // over those that the file has.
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

bool ListWriter::beginList(Family& family, std::u16string_view label) {
    // An empty family has the ilfo 0, so numberInFile gives the number of lists in the file, and
    // the limit holds for old and new ones together.
    if (numberInFile({}) + m_tables.overrides.size() >= kMostLists) return false;
    const uint32_t id = newListId();
    ListDefinition& list = m_tables.definitions.emplace_back();
    list.lsid = id;
    const CNumberingDef& definition = family.list.emplace(*family.definition).definition();
    for (int32_t index = 0; const CNumberingLevel& inModel : definition.levels) {
        ListLevel& level = list.levels.emplace_back(EncodeLevel(definition, index));
        if (const RefString font = definition.getBulletFont(index); !font.isEmpty())
            encodeBulletFont(font, level);
        level.ixchFollow = FollowerOf(inModel, label);
        ++index;
    }
    // Each new definition gets exactly one override. The ilfo is the count after adding it and so
    // starts at 1, which leaves 0 for none and makes ilfo - 1 the index of the definition.
    m_tables.overrides.push_back({m_tables.definitions.size() - 1});
    family.ilfo = static_cast<uint16_t>(m_tables.overrides.size());
    return true;
}

uint16_t ListWriter::numberInFile(const Family& family) const {
    // With 3 lists in the file, the first new one gets the number 4. Without a file its number is
    // its ilfo.
    return static_cast<uint16_t>((m_inFile ? m_inFile->overrides.size() : 0) + family.ilfo);
}

std::optional<uint16_t> ListWriter::listOfHidden(TextPart part, int32_t bulletId) {
    // The ids count from 1 and the definitions from 0.
    const CNumberingDef* definition =
        m_document.m_Numbering ? m_document.m_Numbering->getAt(bulletId - 1) : nullptr;
    if (!definition || definition->levels.empty()) return {};
    Family& family = familyOf(part, *definition, {});
    if (family.ilfo == 0 && !beginList(family, u"\t")) return {};
    return numberInFile(family);
}

void ListWriter::startHeader() {
    // With an ilfo of 0 the next item begins a new list, while the lists written so far stay in
    // the tables.
    for (Family& family : m_families)
        if (family.part == TextPart::headers || family.part == TextPart::headerTextBoxes) family.ilfo = 0;
}

bool ListWriter::applyListToParagraph(const ListItem& item, PropertyBuffer& papx) {
    const CNumberingDef* definition = getLineNumbering(m_document, item.line);
    if (!definition || definition->levels.empty() || Trimmed(item.label).empty()) return false;
    const size_t level = LevelOf(item.line);
    const auto index = static_cast<int32_t>(level);
    const CNumberingLevel& inModel = *definition->getLevel(index);
    const ListNumbers numbers = m_numbers.of(item.line);
    std::optional<Bullet> bullet;
    if (inModel.format == NumberFormat::bullet)
        bullet = {level, std::u16string(Trimmed(item.label)), item.lookInFile.fontIdLatin};
    else if (numbers[level] < 0 || numbers[level] > INT16_MAX ||
             Trimmed(definition->buildItemLabel(index, numbers).view()) != Trimmed(item.label))
        return false;

    Family& family = familyOf(item.part, *definition, bullet);
    // A new list begins if there is none yet or if the current one cannot give the item its
    // numbers, as when the count jumps from 2 to 5. The item is then added to the new list, so
    // that later ones continue from it.
    if (family.ilfo == 0 || !family.list->add(level, numbers)) {
        if (!beginList(family, item.label)) return false;
        family.list->add(level, numbers);
    }
    std::vector<ListLevel>& levels = m_tables.definitions[family.ilfo - 1].levels;
    // Adding an item may settle where its level and those above it start, so these are copied to
    // the file's definition after each item.
    for (size_t begun = 0; begun <= level; ++begun)
        levels[begun].iStartAt = family.list->definition().levels[begun].start;
    // The first item on a level replaces the font that beginList put there as a stopgap.
    if (m_usedLevels.emplace(family.ilfo, level).second) levels[level].grpprlChpx.clear();
    encodeListLevelChpx(m_document, item, inModel, levels[level]);
    // Nothing is added to papx before this point, so the caller can write the label as text after
    // any false.
    papx.add(sprmPIlvl, static_cast<int64_t>(level)).add(sprmPIlfo, numberInFile(family));
    return true;
}

}  // namespace kx::doc
