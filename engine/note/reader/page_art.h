// Reads what is shown behind the text of all pages: the note's background, and the borders of its master
// pages; and the pictures of its side parts.
#pragma once

#include <string>

#include "engine/note/format/element.h"
#include "engine/xwp/drawing/image_pool.h"

namespace kx {
class CPage;
}

namespace kx::note {

class TvkDocumentReader;

// A tv:background, and the part that contains it.
struct NoteBackground {
    Element element;
    std::string part;
};

void ReadBackgroundColour(TvkDocumentReader& reader, const NoteBackground& background);
// The picture with this relationship of a part, null for none.
PooledImage ReadPooledPicture(TvkDocumentReader& reader, const std::string& part, std::string_view id);

// Adds frames for the background and for the borders of its tv:page to a master page. Returns false when
// there are none.
bool AddPageArt(TvkDocumentReader& reader, Element element, const NoteBackground& background, CPage& master);

}  // namespace kx::note
