// A font of the workbook. Cell formats, rich text and charts refer to it by index.
#pragma once

#include <functional>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/style/color.h"
#include "engine/sheet/style/style_pool.h"

namespace kx::sheet {

enum class FontScript : uint8_t { normal, superscript, subscript };

struct xlsFont {
    RefString name;
    // In twips, as in files. Superscript and subscript are drawn smaller than this.
    int32_t height = 0;
    ColorValue color = kAutomaticForeground;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    bool outline = false;
    bool shadow = false;
    FontScript script = FontScript::normal;
    bool underlineIsDouble = false;
    bool underlineIsAccounting = false;  // drawn like any other, but files tell them apart

    size_t hash() const {
        return HashOf(std::hash<std::u16string_view>()(name.view()), height, color, bold, italic, underline);
    }
    friend bool operator==(const xlsFont&, const xlsFont&) = default;
};

}  // namespace kx::sheet
