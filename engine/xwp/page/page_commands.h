// Inserts, deletes and moves whole pages of a note. Each page but the last ends with a page break, so that
// its text stays on it: the commands ensure this. A break that was only made for an inserted page goes with
// it. Each is one undo step. False for invalid page numbers.
#pragma once

#include <cstdint>
#include <functional>

namespace kx {

class CPage;
class CWpDocument;

// `make` must insert one page with the given number (page_make.h), which is at most the page count plus one.
bool insertPageRecorded(CWpDocument& document, int32_t number, const std::function<CPage&(int32_t)>& make);
// At least one page must remain.
bool deletePagesRecorded(CWpDocument& document, int32_t first, int32_t last);
// The first of them gets the number `to`.
bool movePages(CWpDocument& document, int32_t first, int32_t last, int32_t to);

}  // namespace kx
