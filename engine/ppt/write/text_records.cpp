/*
 * Turns format structures into a 32-bit mask followed by those fields whose bits are set. The mask
 * has to come first but is known only when all fields have been looked at, so the fields are
 * buffered by a collector and both go out together at the end. The collector adds bytes in the
 * order of the calls and not by bit number, so the order of the lines in each writer is the layout
 * of the record.
 */
#include "engine/ppt/write/text_records.h"

#include "engine/ppt/read/exception_masks.h"
#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

namespace {

// Collects the existing fields, and the mask with their bits.
class MaskedFields {
public:
    // A missing value leaves neither a bit nor bytes, while an existing one is written even if it
    // is zero.
    template <typename T>
    void add(int bit, const std::optional<T>& field) {
        if (field) with(1u << bit) << *field;
    }
    // All flags of a set share one field: if `given` is binary 101 and `firstBit` is 0, the mask
    // gets two bits, but `values` is written once.
    void addFlags(int firstBit, const FlagSet& flags) {
        if (flags.given != 0) with(uint32_t{flags.given} << firstBit) << flags.values;
    }
    // Whoever sets bits here must write the bytes they announce to the returned stream at once, or
    // a reader loses its place in all that follows.
    CStream& with(uint32_t bits) { return m_mask |= bits, m_fields; }

    void write(CStream& out) const {
        out << m_mask;
        WriteBytes(out, m_fields.getBuffer());
    }

private:
    uint32_t m_mask = 0;
    CMemStream m_fields;
};

}  // namespace

void WriteTabStops(CStream& out, const std::vector<TabStop>& tabs) {
    out << static_cast<uint16_t>(tabs.size());
    for (const TabStop& tab : tabs)
        out << ToShort(TwipsToMasterUnits(tab.position)) << static_cast<uint16_t>(tab.kind);
}

// [MS-PPT] 2.9.18 and 2.9.19
void WriteParagraphException(CStream& out, const ParagraphException& format) {
    MaskedFields fields;
    fields.addFlags(PFMasks::bulletFlags, format.bulletFlags);
    fields.add(PFMasks::bulletChar, format.bulletChar);
    fields.add(PFMasks::bulletFont, format.bulletFont);
    fields.add(PFMasks::bulletSize, format.bulletSize);
    fields.add(PFMasks::bulletColor, format.bulletColor);
    fields.add(PFMasks::align, format.alignment);
    fields.add(PFMasks::lineSpacing, format.lineSpacing);
    fields.add(PFMasks::spaceBefore, format.spaceBefore);
    fields.add(PFMasks::spaceAfter, format.spaceAfter);
    fields.add(PFMasks::leftMargin, format.leftMargin);
    fields.add(PFMasks::indent, format.indent);
    fields.add(PFMasks::defaultTabSize, format.defaultTab);
    // An empty list is not a missing one: it sets the bit and writes a count of 0.
    if (format.tabs) WriteTabStops(fields.with(1u << PFMasks::tabStops), *format.tabs);
    fields.add(PFMasks::fontAlign, format.fontAlign);
    fields.addFlags(PFMasks::wrapFlags, format.wrapFlags);
    fields.add(PFMasks::textDirection, format.direction);
    fields.write(out);
}

// [MS-PPT] 2.9.14 and 2.9.15
void WriteCharacterException(CStream& out, const CharacterException& format) {
    MaskedFields fields;
    fields.addFlags(CFMasks::fontStyle, format.style);
    fields.add(CFMasks::typeface, format.font);
    fields.add(CFMasks::oldEATypeface, format.eastAsianFont);
    fields.add(CFMasks::ansiTypeface, format.ansiFont);
    fields.add(CFMasks::symbolTypeface, format.symbolFont);
    fields.add(CFMasks::size, format.size);
    fields.add(CFMasks::color, format.color);
    fields.add(CFMasks::position, format.position);
    fields.write(out);
}

// [MS-PPT] 2.9.32
void WriteSpecialInfo(CStream& out, Languages languages, uint16_t spelling) {
    constexpr uint16_t kKorean = 0x0412, kEnglish = 0x0409;
    // The value 6 is two bits, one for each of the two language fields, so both numbers must
    // always be written together. For English text the mask is 1 | 6 = 7, followed by the
    // spelling, 0x0409 and 0x0412; for unnamed languages it is 1, and only the spelling follows.
    constexpr uint32_t kSpelling = 1, kLanguages = 6;
    MaskedFields fields;
    fields.with(kSpelling) << spelling;
    if (languages == Languages::english) fields.with(kLanguages) << kEnglish << kKorean;
    if (languages == Languages::korean) fields.with(kLanguages) << kKorean << kEnglish;
    fields.write(out);
}

void WriteAutoNumber(CStream& out, const std::optional<BulletNumber>& number) {
    MaskedFields fields;
    // Written without a number too, as an explicit 0, so that every entry has this field. The
    // scheme and the start below share a single bit.
    fields.with(1u << PFMasks::bulletHasScheme) << uint16_t{number.has_value()};
    if (number) fields.with(1u << PFMasks::bulletScheme) << AutoNumberCode(*number) << ToShort(number->start);
    fields.write(out);
    out << uint32_t{0} << uint32_t{0};  // no character properties, and no language
}

}  // namespace kx::ppt
