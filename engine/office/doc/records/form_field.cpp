/*
 * Reads and writes the data of one form field: a version, a word of bits, two sizes, and then
 * texts that follow each other without offsets. The reader must therefore consume every item in
 * the order in which the writer puts it, even an empty text. The type, taken from the lowest bits,
 * decides whether a default text or a number follows the name, and whether a table of entries ends
 * the data.
 */
#include "engine/office/doc/records/form_field.h"

#include "engine/office/doc/records/plex.h"

namespace kx::doc {

using word::FormField;

namespace {

constexpr uint32_t kVersion = 0xFFFFFFFF;
// The bits of FFDataBits, from the lowest on.
constexpr int kResultShift = 2, kTextTypeShift = 11;
// The masks apply after the shift. kUseDefault lies in the range of the result bits, so it cannot
// also serve as a choice.
constexpr uint16_t kTypeBits = 3, kResultBits = 0x1F, kTextTypeBits = 7, kUseDefault = 25;
constexpr uint16_t fOwnHelp = 0x80, fOwnStat = 0x100, fProt = 0x200, iSize = 0x400, fRecalc = 0x4000,
                   fHasListBox = 0x8000;

// The texts of a field are Xstz: each has a terminator.
std::u16string ReadText(ByteReader& data) {
    const std::u16string text = ReadXst(data);
    data.skip(sizeof(char16_t));
    return text;
}

void WriteText(ByteWriter& out, std::u16string_view text) { WriteXst(out, text).u16(0); }

}  // namespace

FormField ReadFormField(ByteReader data) {
    if (data.u32() != kVersion) throw DamagedData("no data of a form field");
    const uint16_t bits = data.u16();
    // Two bits can hold 3, which is no type; the remainder turns it into 0.
    FormField field{.type = static_cast<FormField::Type>((bits & kTypeBits) % 3),
                    .isEnabled = !(bits & fProt),
                    .recalculates = (bits & fRecalc) != 0,
                    .textType = static_cast<uint8_t>(bits >> kTextTypeShift & kTextTypeBits)};
    field.longest = data.u16();
    const uint16_t boxSize = data.u16();
    // The size is present in the data either way, but counts only with iSize. Otherwise
    // field.boxSize keeps its initial value.
    if (bits & iSize) field.boxSize = boxSize;
    field.name = ReadText(data);
    if (field.type == FormField::Type::text) {
        field.defaultText = ReadText(data);
    } else {
        field.byDefault = data.u16();
        // Bits of 0x0C give the choice 3. The value 25 leaves `chosen` as it is, so the default
        // applies.
        if (const uint16_t chosen = bits >> kResultShift & kResultBits; chosen != kUseDefault)
            field.chosen = chosen;
    }
    for (std::u16string* text :
         {&field.format, &field.help, &field.status, &field.entryMacro, &field.exitMacro})
        *text = ReadText(data);
    if (field.type == FormField::Type::dropDown)
        for (TableString& entry : ReadStringTable(data)) field.entries.push_back(std::move(entry.text));
    return field;
}

void WriteFormField(const FormField& field, ByteWriter& out) {
    const bool isList = field.type == FormField::Type::dropDown, isText = field.type == FormField::Type::text;
    uint16_t bits = static_cast<uint16_t>(field.type);
    // A field without a choice gets 25 here, which the reader takes as none. Text fields leave
    // these bits at 0.
    if (!isText) bits |= (field.chosen.value_or(kUseDefault) & kResultBits) << kResultShift;
    for (const auto& [flag, isOn] : {std::pair(fOwnHelp, !field.help.empty()),
                                     {fOwnStat, !field.status.empty()},
                                     {fProt, !field.isEnabled},
                                     {iSize, field.boxSize != 0},
                                     {fRecalc, field.recalculates},
                                     {fHasListBox, isList}})
        if (isOn) bits |= flag;
    bits |= (field.textType & kTextTypeBits) << kTextTypeShift;
    constexpr uint16_t kUsualBoxSize = 20;
    // A size of 0 is written as 20 with iSize clear, so the reader ignores the 20.
    out.u32(kVersion).u16(bits).u16(field.longest).u16(field.boxSize ? field.boxSize : kUsualBoxSize);
    WriteText(out, field.name);
    if (isText)
        WriteText(out, field.defaultText);
    else
        out.u16(field.byDefault);
    for (const std::u16string* text :
         {&field.format, &field.help, &field.status, &field.entryMacro, &field.exitMacro})
        WriteText(out, *text);
    // Only a drop-down list has a string table after its texts, matching the last condition in
    // ReadFormField.
    if (!isList) return;
    WriteStringTableHeader(out, field.entries.size(), 0);
    for (const std::u16string& entry : field.entries) WriteXst(out, entry);
}

}  // namespace kx::doc
