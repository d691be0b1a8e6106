// How the pages of a document are numbered: one record for each stretch of pages with a numbering of its own.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

struct PageNumberRecord {
    int32_t firstPage = 1;
    int32_t pageCount = 0;
    int32_t firstNumber = 1;  // shown on the first page
};

class CPageNumberTable {
public:
    // The number shown on a page, 0 for none.
    int32_t getPageNumber(int32_t page) const;

private:
    std::vector<PageNumberRecord> m_Records{1};
};

}  // namespace kx
