// The tables of a page-object document (memo_object.h), which its items refer to by index.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/document_kinds.h"
#include "engine/common/ref_string.h"

namespace kx {

struct MemoHeaderRecord {
    DocumentType documentType = DocumentType::none;
    uint16_t pageCount = 0;  // of the whole document, however many pages are here
    uint16_t dpi = 0;
    uint16_t firstPage = 0;  // the page to begin with, from 0
    RefString codePage;      // "UNICODE", "KSC-5601"
};

// Sizes are twips, colours 0x00BBGGRR with 0xFFFFFFFF for none.
struct MemoFontRecord {
    std::u16string faceName;  // up to 32 units are stored
    int16_t size = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    uint32_t color = 0;
    bool outline = false;
    uint32_t shadowColor = 0xFFFFFFFF;
    bool emboss = false;
    uint8_t script = 0;    // 1 superscript, 2 subscript
    uint16_t scale = 100;  // width in percent
    uint32_t backColor = 0xFFFFFFFF;
    uint8_t option = 0;

    friend bool operator==(const MemoFontRecord&, const MemoFontRecord&) = default;
};

struct MemoLineStyle {
    uint16_t width = 0;
    int8_t compound = 0;  // 1..5, as pens have it
    uint32_t lineColor = 0xFFFFFFFF;
    uint32_t fillColor = 0xFFFFFFFF;
    int16_t value = 4095;
    int8_t penStyle = -1;  // -1 for no line

    friend bool operator==(const MemoLineStyle&, const MemoLineStyle&) = default;
};

struct MemoBorderLine {
    uint8_t style = 0;
    uint32_t color = 0;
};

// The format of a sheet's cells.
struct MemoFormatRecord {
    bool isLocked = false;
    bool wrapsText = false;
    uint16_t fontIndex = 0;
    uint16_t numberFormat = 0;
    uint8_t horizontalAlign = 0;
    uint8_t verticalAlign = 0;
    uint16_t rotation = 0;
    uint8_t readingOrder = 0;
    uint8_t fillKind = 0;
    uint32_t fillColor = 0;
    uint32_t fillBackColor = 0;
    MemoBorderLine left;
    MemoBorderLine right;
    MemoBorderLine top;
    MemoBorderLine bottom;
    MemoBorderLine diagonal;
    uint8_t diagonalKind = 0;
};

// Link targets and names.
struct MemoStringEntry {
    RefString text;
    uint8_t kind = 0;
    int16_t extra = -1;
};

struct MemoPair {
    uint16_t first = 0;
    uint16_t second = 0;
};

struct MemoBlob {
    uint16_t first = 0;
    uint16_t second = 0;
    std::vector<uint8_t> bytes;
};

}  // namespace kx
