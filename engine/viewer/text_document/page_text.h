// The text of a laid out page as items of the viewer: each character with its place, and its link. While a document
// is only shown they are what is searched, selected, followed and read aloud.
#pragma once

namespace kx {

class CPage;
class CWpDocument;
class MemoObject;
class MemoPage;

// Links go into the tables of `pages`.
void AddPageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown);

}  // namespace kx
