// New pages after the model of others. Nothing is recorded or laid out: page_commands.h does that.
#pragma once

#include <cstdint>

namespace kx {

class CPage;
class CWpDocument;

// Of a presentation without pages: one of the slide size.
void ensureFirstPage(CWpDocument& document);

// ---- Into the pages that the user sees. Each new page gets this number, or becomes the last.

// With the model's size, header and footer, narrow margins and no text.
CPage& insertPageLike(CWpDocument& document, int32_t number, const CPage& model);
// With all that is on the source, which may be a master page.
CPage& copyPage(CWpDocument& document, int32_t number, const CPage& source);
// A slide, right behind itself. Null when there is no such page.
CPage* duplicatePage(CWpDocument& document, int32_t number);

}  // namespace kx
