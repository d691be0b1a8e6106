// The fields of a part of the text ([MS-DOC] 2.8.25 Plcfld). In the text, a field consists of its instruction
// and, after a separator, its result, between two marks.
#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "engine/office/doc/records/plex.h"

namespace kx::doc {

// Flt
enum FieldCode : uint8_t {
    fltXe = 4,
    fltTc = 9,
    fltRd = 11,
    fltToc = 13,
    fltNumPages = 26,
    fltPage = 33,
    fltEq = 49,
    fltMacroButton = 51,
    fltLink = 56,
    fltEmbed = 58,
    fltIncludePicture = 67,
    fltFormText = 70,
    fltFormCheckBox = 71,
    fltTa = 74,
    fltFormDropDown = 83,
    fltControl = 87,
    fltHyperlink = 88,
    fltShape = 95,
};

// The code of an instruction, from its first word. One that has none, such as a citation, gets that of
// add-ins: other programs drop the results of fields with the code for unknown ones.
FieldCode FieldCodeOf(std::string_view instruction);

// With the places of its marks.
struct FieldRecord {
    uint8_t type = 0;
    Cp begin = 0;
    Cp separator = 0;  // equal to `end` if it has no result
    Cp end = 0;
};

// Adds the fields of a part by the positions of their first marks. Ignores a field that does not end within
// the part.
void ReadFieldPlex(ByteReader bytes, CpRange part, std::map<Cp, FieldRecord>& fields);

class FieldPlc : public PlexBuilder {
public:
    void addBegin(Cp cp, FieldCode type) { add(cp).u8(chFieldBegin).u8(type); }
    void addSeparator(Cp cp) { add(cp).u8(chFieldSeparator).u8(UINT8_MAX); }
    void addEnd(Cp cp, bool hasSeparator = true) { add(cp).u8(chFieldEnd).u8(hasSeparator ? fHasSep : 0); }

private:
    static constexpr uint8_t fHasSep = 0x80;
};

}  // namespace kx::doc
