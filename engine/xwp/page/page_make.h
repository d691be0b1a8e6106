// Creates pages like existing ones, without undo and layout: for that see page_commands.h.
#pragma once

#include <cstdint>

namespace kx {

class CPage;
class CWpDocument;

// Adds a page of the slide size to a presentation without pages.
void ensureFirstPage(CWpDocument& document);

// ---- These insert into the pages that the user sees. Each new page gets this number, or becomes the last.

// A page with the model's header and footer, narrow margins and no text. Its size is the model's, too, unless
// another page is given for that.
CPage& insertPageLike(CWpDocument& document, int32_t number, const CPage& model,
                      const CPage* sized = nullptr);
// An empty page of the section before it, as the text makes them. There must be a page before it.
CPage& continueWithPage(CWpDocument& document, int32_t number);
// A complete copy of the source, which may be a master page.
CPage& copyPage(CWpDocument& document, int32_t number, const CPage& source);
// Gives a new page paper, margins and columns of another one.
void takeFormat(CPage& page, const CPage& other);
// Inserts a copy of a slide after it. Null when there is no such page.
CPage* duplicatePage(CWpDocument& document, int32_t number);

}  // namespace kx
