// What a list looks like: up to nine levels, each with its number or bullet and the text around that.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/text/number_format.h"

namespace kx {

class CLine;
class CWpDocument;

struct CNumberingLevel {
    int32_t firstLineIndent = 0;  // twips
    int32_t leftIndent = 0;
    char16_t bulletChar = 0;  // of the format `bullet`
    NumberFormat format = NumberFormat::decimal;
    bool includePrevious = false;  // the label starts with those of the levels before
    RefString prefix;
    RefString suffix;

    friend bool operator==(const CNumberingLevel&, const CNumberingLevel&) = default;
};

struct CNumberingDef {
    uint8_t kind = 0;
    uint8_t presetNumber = 0;  // that it was made from, 0 for none
    uint32_t labelAttrMask = 0;
    CCharAttr labelAttr;
    RefString fontName1;
    RefString fontName2;
    std::vector<CNumberingLevel> levels;

    friend bool operator==(const CNumberingDef&, const CNumberingDef&) = default;
};

// Bullets are 1 to 5, numberings 11 to 15. Without levels for any other number.
CNumberingDef makeNumberingPreset(int32_t presetNumber, const RefString& fontName);

// Makes a paragraph one of a list: its lines get the number of the definition, its attributes the indents of
// the level.
void setParagraphNumbering(CWpDocument& document, CLine& line, const CNumberingDef& definition, int level);

}  // namespace kx
