/*
 * Reads and writes list definitions and their overrides, and works out which properties a list
 * gives to a paragraph. In both tables, records of fixed size come first and their variable data
 * follows in the same order, so reading needs two cursors and writing two loops. Overrides are
 * read after the definitions because they name them by lsid, which becomes an index. Paragraphs
 * then go from ilfo to an override, and from there to a level of its own or of the definition.
 */
#include "engine/office/doc/records/lists.h"

#include <tuple>
#include <unordered_map>

#include "engine/office/doc/records/plex.h"

namespace kx::doc {

namespace {

// The order matters for writing, which takes the first row with a format: ideograph is written as
// 39 and hangulSyllable as 24, although several codes are read as each.
constexpr std::pair<uint8_t, NumberFormat> kFormats[] = {
    {0, NumberFormat::decimal},         {1, NumberFormat::upperRoman},
    {2, NumberFormat::lowerRoman},      {3, NumberFormat::upperLetter},
    {4, NumberFormat::lowerLetter},     {39, NumberFormat::ideograph},
    {10, NumberFormat::ideograph},      {11, NumberFormat::ideograph},
    {33, NumberFormat::ideograph},      {35, NumberFormat::ideograph},
    {37, NumberFormat::ideograph},      {20, NumberFormat::katakana},
    {12, NumberFormat::katakana},       {14, NumberFormat::wideDigits},
    {19, NumberFormat::wideDigits},     {30, NumberFormat::heavenlyStem},
    {57, NumberFormat::inDashes},       {22, NumberFormat::twoDigits},
    {58, NumberFormat::lowerCyrillic},  {59, NumberFormat::upperCyrillic},
    {18, NumberFormat::circled},        {23, NumberFormat::bullet},
    {24, NumberFormat::hangulSyllable}, {25, NumberFormat::hangulConsonant},
    {41, NumberFormat::hangulSyllable}, {42, NumberFormat::hangulSyllable},
    {43, NumberFormat::hangulSyllable}, {5, NumberFormat::ordinal},
    {6, NumberFormat::cardinalWords},   {7, NumberFormat::ordinalWords},
    {255, NumberFormat::none}};

constexpr size_t kLstfSize = 28, kLfoSize = 16, kSimpleFlagAt = 26, kLevelCountAt = 12;
constexpr uint8_t kLevelJc = 0x03, fLegal = 0x04, fNoRestart = 0x08;  // of an LVLF
constexpr uint8_t fStartAt = 0x10, fFormatting = 0x20;                // of an LFOLVL, beside its level

std::vector<uint8_t> Copy(Grpprl bytes) { return {bytes.begin(), bytes.end()}; }

void ReadLevelOverride(ByteReader& bytes, ListOverride& list) {
    const int32_t start = bytes.i32();
    const uint32_t flags = bytes.u32();
    const size_t ilvl = flags & 0xF;
    std::optional<ListLevel> level;
    // The level must be read before ilvl is checked, because its bytes have to be consumed even if
    // the override is dropped. Four bits allow 9 to 15, which are no levels.
    if (flags & fFormatting) level = readListLevel(bytes);
    if (ilvl >= ListLevel::kCount) return;
    // A complete level brings its own start, which takes precedence over the number before it.
    if (flags & fStartAt) list.starts[ilvl] = level ? level->iStartAt : start;
    if (!level) return;
    list.levels.resize(ListLevel::kCount);
    list.levels[ilvl] = std::move(level);
}

std::vector<ListOverride> ReadOverrides(ByteReader bytes, const std::vector<ListDefinition>& definitions) {
    std::unordered_map<uint32_t, size_t> byId;
    // If two definitions share an lsid, emplace keeps the first.
    for (size_t index = 0; index < definitions.size(); ++index) byId.emplace(definitions[index].lsid, index);

    const size_t count = bytes.atEnd() ? 0 : bytes.u32();
    // Checks the count against the data before it is used to allocate the vector.
    bytes.require(count, kLfoSize);
    // Moves `bytes` past all the records, to the level overrides that follow them.
    ByteReader records = bytes.part(count * kLfoSize);
    std::vector<ListOverride> overrides(count);
    for (ListOverride& list : overrides) {
        ByteReader lfo = records.part(kLfoSize);
        if (const auto known = byId.find(lfo.u32()); known != byId.end()) list.definition = known->second;
        // When the data ends early, the remaining lists stay without level overrides but keep
        // their places, since ilfo is an index.
        if (bytes.left() < sizeof(Cp)) continue;
        bytes.skip(sizeof(Cp));
        for (size_t levels = lfo.partAt(kLevelCountAt, 1).u8(); levels > 0; --levels)
            ReadLevelOverride(bytes, list);
    }
    return overrides;
}

}  // namespace

NumberFormat NumberFormatOf(int32_t nfc) {
    for (const auto& [code, format] : kFormats)
        if (code == nfc) return format;
    return NumberFormat::decimal;
}

uint8_t NfcOf(NumberFormat format) {
    for (const auto& [code, known] : kFormats)
        if (known == AsOwnFormat(format)) return code;
    return 0;
}

ListLevel readListLevel(ByteReader& bytes) {
    ListLevel level{bytes.i32(), bytes.u8()};
    const uint8_t flags = bytes.u8();
    level.jc = flags & kLevelJc;
    level.fLegal = flags & fLegal;
    level.fNoRestart = flags & fNoRestart;
    bytes.skip(ListLevel::kCount);  // the positions of the numbers in the text
    level.ixchFollow = bytes.u8();
    bytes.skip(8);
    // The sizes come in the order chpx, papx, but the modifiers themselves in the order papx,
    // chpx.
    const size_t chpxSize = bytes.u8(), papxSize = bytes.u8();
    level.ilvlRestartLim = bytes.u8();
    bytes.skip(1);
    level.grpprlPapx = Copy(bytes.bytes(papxSize));
    level.grpprlChpx = Copy(bytes.bytes(chpxSize));
    level.text = ReadXst(bytes);
    return level;
}

void writeListLevel(const ListLevel& level, ByteWriter& out) {
    std::array<uint8_t, ListLevel::kCount> places{};
    size_t found = 0;
    // Collects the positions of the placeholders, counted from 1 because 0 marks an unused place.
    // A text of placeholder 0, a full stop and placeholder 1 gives 1 and 3. The limit keeps index
    // + 1 within a byte.
    for (size_t index = 0; index < std::min<size_t>(level.text.size(), UINT8_MAX); ++index)
        if (level.text[index] < ListLevel::kCount && found < places.size())
            places[found++] = static_cast<uint8_t>(index + 1);
    const int flags = level.jc | (level.fLegal ? fLegal : 0) | (level.fNoRestart ? fNoRestart : 0);
    out.u32(level.iStartAt).u8(level.nfc).u8(flags).bytes(places).u8(level.ixchFollow).zeros(8);
    out.u8(level.grpprlChpx.size()).u8(level.grpprlPapx.size()).u8(level.ilvlRestartLim).u8(0);
    WriteXst(out.bytes(level.grpprlPapx).bytes(level.grpprlChpx), level.text);
}

ListTables ListTables::read(ByteReader plfLst, ByteReader plfLfo) {
    ListTables tables;
    // Taking the records as a part leaves plfLst at the first level, so the inner loop can read
    // levels from it while `records` supplies the definitions.
    for (ByteReader records = plfLst.part(plfLst.atEnd() ? 0 : plfLst.u16() * kLstfSize); !records.atEnd();) {
        ByteReader lstf = records.part(kLstfSize);
        ListDefinition& list = tables.definitions.emplace_back(ListDefinition{lstf.u32()});
        const size_t count = lstf.partAt(kSimpleFlagAt, 1).u8() & 1 ? 1 : ListLevel::kCount;
        while (list.levels.size() < count) list.levels.push_back(readListLevel(plfLst));
    }
    // Valid only after the loop, when the cursor is behind the last level.
    tables.sizeInFile = plfLst.position();
    tables.overrides = ReadOverrides(plfLfo, tables.definitions);
    return tables;
}

// Must agree with the first loop of writeLstf, whose records take 4 + 4 + 18 + 2 = 28 bytes. Three
// lists give 2 + 84 = 86.
size_t ListTables::sizeOfPlfLst() const { return sizeof(uint16_t) + definitions.size() * kLstfSize; }

void ListTables::writeLstf(ByteWriter& out) const {
    constexpr uint16_t istdNil = 0xFFF;
    out.u16(definitions.size());
    for (const ListDefinition& list : definitions) {
        out.u32(list.lsid).u32(list.lsid);
        for (size_t level = 0; level < ListLevel::kCount; ++level) out.u16(istdNil);
        // The reader expects nine levels unless this flag is set, so a definition must have
        // exactly one or nine.
        out.u8(list.levels.size() == 1).u8(0);
    }
    for (const ListDefinition& list : definitions)
        for (const ListLevel& level : list.levels) writeListLevel(level, out);
}

void ListTables::writeLfo(ByteWriter& out) const {
    out.u32(overrides.size());
    for (const ListOverride& list : overrides) {
        out.u32(definitions[list.definition].lsid).zeros(8);
        // Follows 4 + 8 bytes, so its low byte is at kLevelCountAt. It must equal the number of
        // pairs written for this list below.
        out.u32(std::ranges::count_if(list.starts, [](const auto& start) { return start.has_value(); }));
    }
    for (const ListOverride& list : overrides) {
        // Fills the four bytes that ReadOverrides skips before the level overrides.
        out.u32(UINT32_MAX);
        // Level 2 with start 5 is written as 5 and 0x12: the low four bits hold the level, and
        // 0x10 is fStartAt.
        for (size_t ilvl = 0; ilvl < ListLevel::kCount; ++ilvl)
            if (list.starts[ilvl]) out.u32(*list.starts[ilvl]).u32(ilvl | fStartAt);
    }
}

const ListOverride* ListTables::findOverride(uint16_t ilfo) const {
    // ilfo counts from 1, and 0 means no list.
    if (ilfo == 0 || ilfo > overrides.size()) return nullptr;
    return overrides[ilfo - 1].definition < definitions.size() ? &overrides[ilfo - 1] : nullptr;
}

const ListLevel* ListTables::findLevel(uint16_t ilfo, size_t ilvl) const {
    const ListOverride* list = findOverride(ilfo);
    if (!list) return nullptr;
    // A level of the override replaces the whole level of the definition. A mere new start is not
    // merged into the result; it stays in `starts`.
    if (ilvl < list->levels.size() && list->levels[ilvl]) return &*list->levels[ilvl];
    const std::vector<ListLevel>& levels = definitions[list->definition].levels;
    return ilvl < levels.size() ? &levels[ilvl] : nullptr;
}

bool ListTables::hasLabels(uint16_t ilfo) const {
    for (size_t ilvl = 0; ilvl < ListLevel::kCount; ++ilvl)
        if (const ListLevel* level = findLevel(ilfo, ilvl); level && !level->text.empty()) return true;
    return false;
}

// Runs through the modifiers twice. The first pass applies only those that choose the list and
// level, since the level's properties depend on them. The second applies all of them on top, so a
// left indent of 360 in the paragraph wins over 720 in the level.
void ListTables::applyListLevelPapx(Pap& pap, Grpprl grpprl) const {
    const auto apply = [&](const Sprm& sprm) { decodeParagraphSprm(pap, sprm); };
    const bool wasListed = pap.ilfo != 0;
    bool namesList = false;
    ForEachSprm(grpprl, [&](const Sprm& sprm) {
        if (sprm.code == sprmPIlfo || sprm.code == sprmPIlvl) {
            apply(sprm);
            namesList = true;
        }
    });
    // Leaving a list also drops the indents that came with it; the last pass can still set new
    // ones.
    if (wasListed && pap.ilfo == 0) pap.dxaLeft = pap.dxaLeft1 = 0;
    if (const ListLevel* level = namesList ? findLevel(pap.ilfo, levelOf(pap)) : nullptr) {
        const std::pair own(pap.dxaLeft, pap.dxaLeft1);
        ForEachSprm(level->grpprlPapx, apply);
        // Restores the indents from before the level's properties, while its other properties
        // stay.
        if (pap.keepsIndents) std::tie(pap.dxaLeft, pap.dxaLeft1) = own;
    }
    ForEachSprm(grpprl, apply);
}

}  // namespace kx::doc
