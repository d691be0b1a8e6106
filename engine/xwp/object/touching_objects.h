// Objects that lie on each other, such as a photo and the arrow on it, which a text would part.
#pragma once

#include <cstdint>

namespace kx {

class CTextCharArray;
class CWpDocument;

// Makes one group of each set of objects that touch, unless it would be wider than this, in twips. They are
// in the document, and their anchors in no text yet; one anchor is left for each group. Not recorded.
void groupTouchingObjects(CWpDocument& document, CTextCharArray& anchors, int32_t widest);

}  // namespace kx
