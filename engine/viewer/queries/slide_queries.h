// What the app asks of an open presentation beside the editor's own state.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

class CWpDocument;

// Empty when the slide has none.
std::u16string GetSlideNoteString(CWpDocument& document, int32_t slide);

// What was drawn with the pen during a slide show.
bool IsPenDataForSlideShow(CWpDocument& document);
void DeleteSlideShowPenData(CWpDocument& document);

}  // namespace kx
