// The tables of a page-object document (memo_object.h), which its items refer to by index.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/text/ref_string.h"

namespace kx {

struct MemoHeaderRecord {
    DocumentType m_nDocKind = DocumentType::none;
    uint16_t m_nPageCount = 0;  // of the whole document, not only the loaded pages
    uint16_t m_nDpi = 0;
    uint16_t m_nFirstPage = 0;  // the initial page, from 0
    RefString m_CodePage;       // "UNICODE", "KSC-5601"
};

// Sizes are twips, colours 0x00BBGGRR with 0xFFFFFFFF for none.
struct MemoFontRecord {
    std::u16string m_FaceName;  // up to 32 units are stored
    int16_t m_nSize = 0;
    bool m_bBold = false;
    bool m_bItalic = false;
    bool m_bUnderline = false;
    bool m_bStrikeout = false;
    uint32_t m_nColor = 0;
    bool m_bOutline = false;
    uint32_t m_nShadowColor = 0xFFFFFFFF;
    bool m_bEmboss = false;
    uint8_t m_nScript = 0;    // 1 superscript, 2 subscript
    uint16_t m_nScale = 100;  // width in percent
    uint32_t m_nBackColor = 0xFFFFFFFF;
    uint8_t m_nOption = 0;
    int32_t m_nLetterSpacing = 0;  // twips after each character; not stored

    friend bool operator==(const MemoFontRecord&, const MemoFontRecord&) = default;
};

struct MemoLineStyle {
    uint16_t m_nWidth = 0;
    int8_t m_nCompound = 0;  // 1..5, as in Pen
    uint32_t m_nLineColor = 0xFFFFFFFF;
    uint32_t m_nFillColor = 0xFFFFFFFF;
    int16_t m_nValue = 4095;
    int8_t m_nPenStyle = -1;  // -1 for no line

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
    RefString m_Text;
    uint8_t m_nKind = 0;
    int16_t m_nExtra = -1;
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
