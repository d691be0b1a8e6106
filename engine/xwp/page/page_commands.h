// Inserting, deleting and moving whole pages of a note. Each page but the last ends with a page break, so
// that its text stays on it: the commands see to that. Each is one step of the history, and false for numbers
// that are no pages'.
#pragma once

#include <cstdint>
#include <functional>

namespace kx {

class CPage;
class CWpDocument;

// `make` inserts one page with the number that it is given (page_make.h), which is at most the count plus
// one.
bool insertPageRecorded(CWpDocument& document, int32_t number, const std::function<CPage&(int32_t)>& make);
// One page at least stays.
bool deletePagesRecorded(CWpDocument& document, int32_t first, int32_t last);
// The first of them has the number `to` afterwards.
bool movePages(CWpDocument& document, int32_t first, int32_t last, int32_t to);

}  // namespace kx
