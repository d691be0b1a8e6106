// What a laid out page holds as items of the viewer: each character with its place and its link, and the
// pictures. While a document is only shown they are what is searched, selected, followed, read aloud, and
// laid out anew for the screen.
#pragma once

namespace kx {

class CPage;
class CWpDocument;
class MemoObject;
class MemoPage;

// Links go into the tables of `pages`.
void AddPageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown);

}  // namespace kx
