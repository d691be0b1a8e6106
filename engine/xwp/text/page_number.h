// How the pages of a document are numbered: one record for each stretch of pages with a numbering of its own.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/text/number_format.h"

namespace kx {

class CPage;
struct FrameDrawing;

struct PageNumberRecord {
    enum class Vertical : uint8_t { aboveText = 0, belowText = 2 };
    enum class Horizontal : uint8_t { left = 0, center = 1, right = 2, outside = 3, inside = 4 };

    int32_t firstPage = 1;
    int32_t pageCount = 0;    // 0 for the record of pages without a number
    int32_t firstNumber = 1;  // shown on the first page

    Vertical vertical = Vertical::belowText;
    Horizontal horizontal = Horizontal::center;
    NumberFormat format = NumberFormat::decimal;
    int32_t distance = 113;  // from the text's margin, twips
    bool dashed = false;     // "- 7 -"

    RefString faceName;
    int32_t fontSize = 200;  // twips
    uint16_t effects = 0;    // CharEffect
    uint32_t textColor = 0;  // 0x00BBGGRR
};

class CPageNumberTable {
public:
    void reset() { *this = {}; }

    // Null outside.
    PageNumberRecord* getRecord(int32_t index);
    int32_t getCount() const { return static_cast<int32_t>(m_Records.size()); }
    void addRecord(const PageNumberRecord& record) { m_Records.push_back(record); }

    // The first record that has the page, looked for up to a record without pages. For other pages the first
    // of all; null when there is none.
    const PageNumberRecord* findRecord(int32_t page) const;
    // The number shown on a page, 0 for none.
    int32_t getPageNumber(int32_t page) const;

    // Whether a page is printed as a right-hand page: those with odd numbers, unless the document specifies
    // otherwise.
    bool isOddSide(int32_t page) const;
    bool m_bOddEvenMode = false;  // m_bOddIsRight counts
    bool m_bOddIsRight = false;

    // The number of pages that headers and footers show. The layout changes it, and makes room for it.
    int32_t m_nShownCount = 1;

private:
    std::vector<PageNumberRecord> m_Records{1};
};

// Empty for a number below 1.
RefString FormatPageNumberText(const PageNumberRecord& record, int32_t number);

// Nothing on pages without a number, and in the continuous view.
void DrawPageNumber(const CPage& page, const FrameDrawing& drawing);

}  // namespace kx
