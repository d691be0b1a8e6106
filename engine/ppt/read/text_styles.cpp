/*
 * Turns the masked format records of a presentation into sets of optional fields, then fills the
 * gaps from styles further up. Such a record starts with a mask, and only the fields whose bits
 * are set follow it, so the readers must consume them in file order, wanted or not, to leave the
 * ByteReader at the next record. inherit() fills only what is still missing, so the order of its
 * calls is the order of precedence. MasterTextStyles resolves all levels of a master once, and
 * level() just looks up the result.
 */
#include "engine/ppt/read/text_styles.h"

#include <algorithm>
#include <bit>

#include "engine/ppt/read/exception_masks.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

constexpr uint16_t kPP9RunBits = 0x3C00;  // pp9rt

using Levels = std::array<TextLevelStyle, kIndentLevels>;

// Reads the fields of an exception whose bits are set in its mask.
class MaskedFields {
public:
    // Takes the mask from the reader, so constructing one already consumes four bytes.
    explicit MaskedFields(ByteReader& bytes) : m_bytes(bytes), m_mask(bytes.u32()) {}

    bool has(int bit) const { return m_mask >> bit & 1; }
    template <typename T>
    void read(int bit, std::optional<T>& field) {
        // The width in the file follows the type of the field: four bytes for a 32-bit one, else
        // two. Without the bit, nothing is consumed and the field stays empty.
        if (has(bit)) field = static_cast<T>(sizeof(T) == sizeof(uint32_t) ? m_bytes.u32() : m_bytes.u16());
    }
    void readFlags(int firstBit, int count, FlagSet& flags) {
        flags.given = static_cast<uint16_t>(m_mask >> firstBit & ((1u << count) - 1));
        // The flags share one 16-bit word, which is present if at least one of their mask bits is
        // set.
        if (flags.given != 0) flags.values = m_bytes.u16();
    }
    void skip(int bit, size_t size) { m_bytes.skip(has(bit) ? size : 0); }

private:
    ByteReader& m_bytes;
    uint32_t m_mask;
};

// Tests for presence, not for value: a field that holds zero counts as given and is not replaced.
template <typename Record, typename... Field>
void InheritFields(Record& record, const Record& from, Field Record::*... field) {
    ((record.*field ? void() : void(record.*field = from.*field)), ...);
}

// [MS-PPT] 2.13.28
using enum BulletNumber::Digits;
using enum BulletNumber::Punctuation;
// The position in the table is the code in the file, so entries must not be reordered or merged.
// Some pairs repeat, such as arabic with a period at 3 and at 23 to 25; these codes cannot be told
// apart once read.
constexpr BulletNumber kSchemes[] = {{lowerLetter, period},
                                     {upperLetter, period},
                                     {arabic, parenthesis},
                                     {arabic, period},
                                     {lowerRoman, parentheses},
                                     {lowerRoman, parenthesis},
                                     {lowerRoman, period},
                                     {upperRoman, period},
                                     {lowerLetter, parentheses},
                                     {lowerLetter, parenthesis},
                                     {upperLetter, parentheses},
                                     {upperLetter, parenthesis},
                                     {arabic, parentheses},
                                     {arabic, none},
                                     {upperRoman, parentheses},
                                     {upperRoman, parenthesis},
                                     {ideographic, none},
                                     {ideographic, period},
                                     {circled, none},
                                     {circled, none},
                                     {circled, none},
                                     {ideographic, none},
                                     {ideographic, period},
                                     {arabic, period},
                                     {arabic, period},
                                     {arabic, period},
                                     {ideographic, none},
                                     {ideographic, period}};

BulletNumber SchemeOf(uint16_t code, int16_t start) {
    // A code beyond the table gives a default BulletNumber instead of an error, and a start below
    // 1 becomes 1.
    BulletNumber scheme = code < std::size(kSchemes) ? kSchemes[code] : BulletNumber();
    scheme.start = std::max<int32_t>(start, 1);
    return scheme;
}

// True for centreBody and the types after it, which take missing formats from the same level of
// body or title, not from their own upper levels.
bool IsDerived(size_t type) { return type > static_cast<size_t>(TextType::other); }

// TextMasterStyleAtom and TextMasterStyle9Atom
void readMasterStyles(art::Record atom, Levels& levels) try {
    ByteReader& bytes = atom.body;
    const size_t count = std::min<size_t>(bytes.u16(), kIndentLevels);
    for (size_t i = 0; i < count; ++i) {
        if (atom.type == RT_TextMasterStyle9Atom) {
            // Only adds to what the level has. The atom with the basic formats must be read
            // earlier, since the assignments below would discard these fields.
            levels[i].paragraph.inherit(ParagraphException::readPP9(bytes));
            continue;
        }
        // In the atoms of derived types, each level is preceded by its number; in others the
        // levels simply follow each other. A number that is too large goes to the last level, so 7
        // becomes 4.
        TextLevelStyle& level =
            levels[IsDerived(atom.instance) ? std::min<size_t>(bytes.u16(), kIndentLevels - 1) : i];
        level.paragraph = ParagraphException::read(bytes);
        level.character = CharacterException::read(bytes);
    }
} catch (const DamagedData&) {
    // What was assigned before the damage stays, even a paragraph format whose character format
    // could not be read.
    NoteCaughtError("text style");
}

void InheritDownwards(Levels& levels) {
    // Runs from the top, so that a size given only at level 0 reaches level 4 through those
    // between.
    for (size_t i = 1; i < levels.size(); ++i) levels[i].inherit(levels[i - 1]);
}

TextLevelStyle DefaultStyle(TextType type) {
    constexpr uint32_t kTextColor = 0x01000000, kTitleColor = 0x03000000;
    TextLevelStyle style;
    const bool isBody = type == TextType::body;
    style.character.size = type == TextType::title ? 44 : isBody ? 32 : type == TextType::notes ? 12 : 24;
    style.character.color = type == TextType::title ? kTitleColor : kTextColor;
    // The flag is given for every type: on for body, as isBody converts to 1 like kHasBullet, and
    // explicitly off for the others.
    style.paragraph.bulletFlags = {ParagraphException::kHasBullet, isBody};
    style.paragraph.spaceBefore = isBody ? 20 : type == TextType::notes ? 30 : 0;
    return style;
}

}  // namespace

void FlagSet::inherit(const FlagSet& from) {
    // Needs the old `given`, so it comes before the next line. With given 1 and values 0,
    // inheriting given 3 and values 3 results in given 3 and values 2: the first flag stays off
    // and the second is taken over.
    values = (values & given) | (from.values & from.given & ~given);
    given |= from.given;
}

void SkipSpecialInfo(ByteReader& bytes) {
    constexpr std::pair<int, size_t> kFieldSizes[] = {{0, 2}, {1, 2}, {2, 2}, {6, 2}, {5, 4}};
    constexpr int kSmartTags = 9;
    const uint32_t mask = bytes.u32();
    // Only the total matters here: a mask with bits 0 and 5 skips 2 + 4 bytes.
    for (const auto& [bit, size] : kFieldSizes) bytes.skip(mask >> bit & 1 ? size : 0);
    // A count, then as many four-byte values. The count is widened to size_t before it is
    // multiplied.
    if (mask >> kSmartTags & 1) bytes.skip(size_t{bytes.u32()} * sizeof(uint32_t));
}

uint16_t AutoNumberCode(const BulletNumber& number) {
    const auto likeness = [&](const BulletNumber& scheme) {
        // Digits outweigh punctuation, and the first of equal scores wins. Upper letters without
        // punctuation score 2 at codes 1, 10 and 11, so the result is 1. If nothing matches, it is
        // 0.
        return 2 * (scheme.digits == number.digits) + (scheme.punctuation == number.punctuation);
    };
    return static_cast<uint16_t>(std::ranges::max_element(kSchemes, {}, likeness) - kSchemes);
}

std::vector<TabStop> ReadTabStops(ByteReader& bytes) {
    const size_t count = bytes.u16();
    // Checks that all entries of four bytes are there before the vector is allocated for a count
    // that may be damaged.
    bytes.require(count, 2 * sizeof(uint16_t));
    std::vector<TabStop> tabs(count);
    for (TabStop& tab : tabs) {
        tab.position = MasterUnitsToTwips(bytes.i16());
        tab.kind = TabStop::Kind{static_cast<uint8_t>(bytes.u16() & 3)};
    }
    return tabs;
}

// [MS-PPT] 2.9.18 and 2.9.19
ParagraphException ParagraphException::read(ByteReader& bytes) {
    ParagraphException result;
    MaskedFields fields(bytes);
    // These calls are in the order of the data. Each consumes bytes, so moving one would misread
    // all fields after it.
    fields.readFlags(PFMasks::bulletFlags, 4, result.bulletFlags);
    fields.read(PFMasks::bulletChar, result.bulletChar);
    fields.read(PFMasks::bulletFont, result.bulletFont);
    fields.read(PFMasks::bulletSize, result.bulletSize);
    fields.read(PFMasks::bulletColor, result.bulletColor);
    fields.read(PFMasks::align, result.alignment);
    fields.read(PFMasks::lineSpacing, result.lineSpacing);
    fields.read(PFMasks::spaceBefore, result.spaceBefore);
    fields.read(PFMasks::spaceAfter, result.spaceAfter);
    fields.read(PFMasks::leftMargin, result.leftMargin);
    fields.read(PFMasks::indent, result.indent);
    fields.read(PFMasks::defaultTabSize, result.defaultTab);
    // Reads directly from `bytes`, which works because `fields` refers to the same reader and has
    // no position of its own.
    if (fields.has(PFMasks::tabStops)) result.tabs = ReadTabStops(bytes);
    fields.read(PFMasks::fontAlign, result.fontAlign);
    fields.readFlags(PFMasks::wrapFlags, 3, result.wrapFlags);
    fields.read(PFMasks::textDirection, result.direction);
    return result;
}

ParagraphException ParagraphException::readPP9(ByteReader& bytes) {
    ParagraphException result;
    MaskedFields fields(bytes);
    fields.read(PFMasks::bulletBlip, result.bulletPicture);
    fields.read(PFMasks::bulletHasScheme, result.hasAutoNumber);
    if (fields.has(PFMasks::bulletScheme)) {
        // Read in its own statement, since the order in which function arguments are evaluated is
        // not fixed, and the code comes before the start.
        const uint16_t scheme = bytes.u16();
        result.autoNumber = SchemeOf(scheme, bytes.i16());
    }
    // The temporary reads the second mask. Four or eight bytes are consumed here, without which
    // the next level would start in the wrong place.
    MaskedFields(bytes).skip(CFMasks::pp10ext, sizeof(uint32_t));  // pp10runid
    return result;
}

void ParagraphException::inherit(const ParagraphException& from) {
    using P = ParagraphException;
    bulletFlags.inherit(from.bulletFlags);
    wrapFlags.inherit(from.wrapFlags);
    InheritFields(*this, from, &P::bulletChar, &P::bulletFont, &P::bulletSize, &P::bulletColor, &P::alignment,
                  &P::lineSpacing, &P::spaceBefore, &P::spaceAfter, &P::leftMargin, &P::indent,
                  &P::defaultTab, &P::tabs, &P::fontAlign, &P::direction, &P::bulletPicture,
                  &P::hasAutoNumber, &P::autoNumber);
}

// [MS-PPT] 2.9.14 and 2.9.15
CharacterException CharacterException::read(ByteReader& bytes) {
    CharacterException result;
    MaskedFields fields(bytes);
    fields.readFlags(CFMasks::fontStyle, 16, result.style);
    fields.read(CFMasks::typeface, result.font);
    fields.read(CFMasks::oldEATypeface, result.eastAsianFont);
    fields.read(CFMasks::ansiTypeface, result.ansiFont);
    fields.read(CFMasks::symbolTypeface, result.symbolFont);
    fields.read(CFMasks::size, result.size);
    fields.read(CFMasks::color, result.color);
    fields.read(CFMasks::position, result.position);
    fields.skip(CFMasks::pp10ext, sizeof(uint32_t));  // and the data of later versions
    // None of these are used, but the next run or level begins after them. Bit 26 stands for four
    // bytes, the others for two.
    for (int bit = 24; bit < 32; ++bit) fields.skip(bit, bit == 26 ? sizeof(uint32_t) : sizeof(uint16_t));
    // A size of zero is treated as missing, so that it does not block the inherited one.
    if (result.size == 0) result.size.reset();
    return result;
}

// The mask bits count as well as the values, so that a run can name entry 0.
bool CharacterException::namesPP9Run() const { return ((style.given | style.values) & kPP9RunBits) != 0; }

size_t CharacterException::findPP9Run(size_t before) const {
    constexpr size_t kIndexes = 16;
    if (!namesPP9Run()) return before;
    const size_t own = (style.values & kPP9RunBits) >> std::countr_zero(kPP9RunBits);
    // Puts the four bits into the block of 16 that holds `before`: after 20, a 6 gives 22. Only
    // from the last place of a block does a smaller number move on to the next: after 15, a 0
    // gives 16. A run that names no entry keeps `before`.
    const size_t index = before - before % kIndexes + own;
    return index < before && before % kIndexes == kIndexes - 1 ? index + kIndexes : index;
}

void CharacterException::inherit(const CharacterException& from) {
    using C = CharacterException;
    style.inherit(from.style);
    InheritFields(*this, from, &C::font, &C::eastAsianFont, &C::symbolFont, &C::size, &C::color,
                  &C::position);
}

void TextLevelStyle::inherit(const TextLevelStyle& from) {
    paragraph.inherit(from.paragraph);
    character.inherit(from.character);
}

MasterTextStyles::MasterTextStyles(ByteReader master, ByteReader environment) {
    Levels boxes;
    for (const art::Record& atom : RecordsOf(environment, RT_TextMasterStyleAtom))
        readMasterStyles(atom, boxes);
    InheritDownwards(boxes);
    // The order of the two lists matters: the basic atoms assign whole levels, and the
    // TextMasterStyle9Atoms then add to them. The instance of an atom is its text type, checked
    // here because it is used as an index.
    for (const auto& atoms : {RecordsOf(master, RT_TextMasterStyleAtom),
                              RecordsOf(FindExtension(master), RT_TextMasterStyle9Atom)}) {
        for (const art::Record& atom : atoms) {
            if (atom.instance < kTextTypes) readMasterStyles(atom, m_levels[atom.instance]);
        }
    }

    for (size_t index = 0; index < kTextTypes; ++index) {
        const auto type = static_cast<TextType>(index);
        Levels& levels = m_levels[index];
        if (!IsDerived(index)) InheritDownwards(levels);
        for (size_t i = 0; i < kIndentLevels; ++i) {
            // Title and body have lower indexes than the derived types, so their levels are
            // already complete here, defaults included.
            if (IsDerived(index))
                levels[i].inherit(level(type == TextType::centreTitle ? TextType::title : TextType::body, i));
            if (type == TextType::other) {  // the document's style comes before the master's
                // After the swap, `boxes` holds the master's level, which then fills only what the
                // document's leaves open. Both have been inherited downwards before.
                std::swap(levels[i], boxes[i]);
                levels[i].inherit(boxes[i]);
            }
            // Comes last, since a default set earlier would hide what the styles above say.
            levels[i].inherit(DefaultStyle(type));
        }
    }
}

const TextLevelStyle& MasterTextStyles::level(TextType type, size_t level) const {
    // Deeper levels get the style of the last one. The type is not checked, so it must be below
    // kTextTypes.
    return m_levels[static_cast<size_t>(type)][std::min(level, kIndentLevels - 1)];
}

}  // namespace kx::ppt
