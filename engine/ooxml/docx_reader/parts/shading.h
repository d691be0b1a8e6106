// The background of a run, paragraph or table cell (w:shd, ECMA-376 17.3.5). Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>

#include "engine/office/word/shading.h"

namespace kx {
class AttributeReader;
}

namespace kx::docx {

struct DocxShading : word::Shading {
    explicit DocxShading(const AttributeReader& attributes);

    // Whether text of automatic colour must be white on it.
    bool needsLightText() const;
};

bool DocxIsDarkColor(uint32_t color);

}  // namespace kx::docx
