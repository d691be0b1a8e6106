// The background of a run, paragraph or table cell (w:shd, ECMA-376 17.3.5). Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {
class AttributeReader;
}

namespace kx::docx {

struct DocxShading {
    explicit DocxShading(const AttributeReader& attributes);

    bool isClear = false;            // nothing is painted
    std::optional<uint8_t> pattern;  // the model's number; without one `color` covers all
    uint32_t color = 0;
    uint32_t backColor = 0xFFFFFF;  // behind the pattern
    uint32_t plainColor = 0;        // what it looks like from afar

    // Whether text of automatic colour must be white on it.
    bool needsLightText() const;
};

bool DocxIsDarkColor(uint32_t color);

}  // namespace kx::docx
