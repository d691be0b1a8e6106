// The words that a web page has for a picture, which stand in its place when it is missing.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace kx {

class CPictureFrame;
class CWpDocument;
struct CCharAttr;

struct PictureWordsLine {
    std::u16string_view text;
    int32_t width = 0;  // twips
};

// They break between words, and within one only if it is wider than `width`.
std::vector<PictureWordsLine> dividePictureWords(const CWpDocument& document, const CCharAttr& look,
                                                 std::u16string_view words, int32_t width);
// From one line to the next.
int32_t getPictureWordsPitch(const CCharAttr& look);

// Gives a picture of which only these words are seen the room that they need. Beside other text they are
// about as wide as the picture would be. False when it has it, or shows no words.
bool fitPictureWords(const CWpDocument& document, CPictureFrame& picture, const CCharAttr& look,
                     int32_t columnWidth);

}  // namespace kx
