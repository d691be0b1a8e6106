// The colour elements of SpreadsheetML (ECMA-376 18.8.19), as entries of the workbook's palette.
#pragma once

#include <optional>

#include "engine/common/xml/xml_values.h"
#include "engine/sheet/style/palette.h"

namespace kx::xlsx {

struct XlsxColor {
    std::optional<uint32_t> rgb;
    std::optional<sheet::ColorValue> index;  // neither: automatic
    double tint = 0;

    explicit XlsxColor(const AttributeReader& attributes);
    // The palette must have its theme and the file's indexed colours. It grows by those that it lacks.
    sheet::ColorValue resolve(sheet::xlsPalette& palette,
                              sheet::ColorValue automatic = sheet::kAutomaticForeground) const;
};

inline sheet::ColorValue XlsxColorIndex(sheet::xlsPalette& palette, const AttributeReader& attributes) {
    return XlsxColor(attributes).resolve(palette);
}

}  // namespace kx::xlsx
