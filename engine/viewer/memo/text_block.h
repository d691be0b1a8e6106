// Text in the page-object model: a block is one line or text box, its paragraphs the stretches of it that
// have one font.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

// An entry of the document's font table; sizes are twips.
struct MemoFontRecord {
    std::u16string faceName;
    int32_t size = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    bool outline = false;
    uint32_t shadowColor = 0xFFFFFFFF;  // none
    int32_t scale = 100;                // width in percent
};

struct MemoParagraph {
    uint16_t fontIndex = 0;
    int16_t value = -1;
    std::u16string text;
    std::vector<uint8_t> marks;  // of selection and search, one for each unit
};

// Positions count over all paragraphs; `last` is included.
struct MemoLanguageRun {
    uint16_t language = 0;  // a Windows language id
    uint16_t first = 0;
    uint16_t last = 0;
};

// How a block is laid out; a block in display order takes over that of its source.
struct MemoTextLayout {
    VxRect box;             // twips
    uint8_t alignment = 0;  // 3 is justified
    int16_t angle = 0;
    VxPoint rotationCentre;
};

struct MemoTextBlock {
    std::vector<MemoParagraph> paragraphs;
    std::vector<MemoLanguageRun> languages;
    bool rightToLeft = false;
    MemoTextLayout layout;

    size_t getTextLength() const {
        size_t length = 0;
        for (const MemoParagraph& paragraph : paragraphs) length += paragraph.text.size();
        return length;
    }
};

}  // namespace kx
