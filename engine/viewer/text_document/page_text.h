// Converts a laid out page to items of the viewer: text with character positions and links, pictures, drawings
// and tables. While a document is only viewed they are used for search, selection, links, reading aloud and the
// reflow view.
#pragma once

namespace kx {

class CPage;
class CWpDocument;
class MemoObject;
class MemoPage;

// Links are added to the tables of `pages`.
void AddPageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown);

}  // namespace kx
