#include "engine/ppt/write/text_records.h"

#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

namespace {

// Gathers the fields that are given, and the mask that says which those are.
class MaskedFields {
public:
    template <typename T>
    void add(int bit, const std::optional<T>& field) {
        if (field) with(1u << bit) << *field;
    }
    void addFlags(int firstBit, const FlagSet& flags) {
        if (flags.given != 0) with(uint32_t{flags.given} << firstBit) << flags.values;
    }
    CStream& with(uint32_t bits) { return m_mask |= bits, m_fields; }

    void write(CStream& out) const {
        out << m_mask;
        WriteBytes(out, m_fields.bytes());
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
    fields.addFlags(0, format.bulletFlags);
    fields.add(7, format.bulletChar);
    fields.add(4, format.bulletFont);
    fields.add(6, format.bulletSize);
    fields.add(5, format.bulletColor);
    fields.add(11, format.alignment);
    fields.add(12, format.lineSpacing);
    fields.add(13, format.spaceBefore);
    fields.add(14, format.spaceAfter);
    fields.add(8, format.leftMargin);
    fields.add(10, format.indent);
    fields.add(15, format.defaultTab);
    if (format.tabs) WriteTabStops(fields.with(1u << 20), *format.tabs);
    fields.add(16, format.fontAlign);
    fields.addFlags(17, format.wrapFlags);
    fields.add(21, format.direction);
    fields.write(out);
}

// [MS-PPT] 2.9.14 and 2.9.15
void WriteCharacterException(CStream& out, const CharacterException& format) {
    MaskedFields fields;
    fields.addFlags(0, format.style);
    fields.add(16, format.font);
    fields.add(21, format.eastAsianFont);
    fields.add(22, format.ansiFont);
    fields.add(23, format.symbolFont);
    fields.add(17, format.size);
    fields.add(18, format.color);
    fields.add(19, format.position);
    fields.write(out);
}

// [MS-PPT] 2.9.32
void WriteSpecialInfo(CStream& out, Languages languages, uint16_t spelling) {
    constexpr uint16_t kKorean = 0x0412, kEnglish = 0x0409;
    constexpr uint32_t kSpelling = 1, kLanguages = 6;
    MaskedFields fields;
    fields.with(kSpelling) << spelling;
    if (languages == Languages::english) fields.with(kLanguages) << kEnglish << kKorean;
    if (languages == Languages::korean) fields.with(kLanguages) << kKorean << kEnglish;
    fields.write(out);
}

void WriteAutoNumber(CStream& out, const std::optional<BulletNumber>& number) {
    MaskedFields fields;
    fields.with(1u << 25) << uint16_t{number.has_value()};
    if (number) fields.with(1u << 24) << AutoNumberCode(*number) << ToShort(number->start);
    fields.write(out);
    out << uint32_t{0} << uint32_t{0};  // nothing of characters, and of their language
}

}  // namespace kx::ppt
