#include "engine/office/doc/records/form_field.h"

#include "engine/office/doc/records/plex.h"

namespace kx::doc {

std::u16string ReadFormFieldText(ByteReader data) {
    enum Type : uint16_t { kText, kCheckBox, kDropDown };
    constexpr uint16_t kTypeBits = 3, kResultBits = 0x1F, kUseDefault = 25;
    constexpr size_t kSizesOfText = 4, kTextsBeforeList = 5;  // formats, help and macros
    constexpr uint32_t kVersion = 0xFFFFFFFF;

    if (data.u32() != kVersion) throw DamagedData("no data of a form field");
    const uint16_t bits = data.u16(), type = bits & kTypeBits;
    data.skip(kSizesOfText);
    const auto skipText = [&] { ReadXst(data), data.skip(sizeof(char16_t)); };
    skipText();  // its name
    if (type != kCheckBox && type != kDropDown) return {};
    const uint16_t byDefault = data.u16(), chosen = bits >> 2 & kResultBits;
    const uint16_t result = chosen == kUseDefault ? byDefault : chosen;
    if (type == kCheckBox) return result != 0 ? u"☒" : u"☐";
    for (size_t i = 0; i < kTextsBeforeList; ++i) skipText();
    const std::vector<TableString> entries = ReadStringTable(data);
    return result < entries.size() ? entries[result].text : u"";
}

}  // namespace kx::doc
