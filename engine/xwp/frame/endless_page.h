// A text that has paper may be read on one endless page instead. What goes into the text there is made for the
// paper, on which it is printed and saved.
#pragma once

namespace kx {

class CPage;
class CWpDocument;

// The first page of the paper. Null while the text is seen on its pages, and for a web page, which has none.
const CPage* getPaperOfEndlessPage(const CWpDocument& document);

}  // namespace kx
