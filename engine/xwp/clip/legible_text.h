// Words that could be read where they were copied can be read where they are pasted: white ones from a dark
// slide, page, cell or paragraph on paper, and black ones on a dark slide.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;
struct TextFragment;

// The colour behind the text of a paragraph, in a frame, or on a page beside its frames. Where that is a
// picture, black or white, as new text would need it.
uint32_t getColorBehind(CWpDocument& document, const CLine& paragraph);
uint32_t getColorBehind(CWpDocument& document, const CFrame& text);
uint32_t getColorBehind(CWpDocument& document, const CPage* page);

struct PastedGround {
    std::optional<uint32_t> before;  // nothing when that is not known
    uint32_t now = 0;
    int32_t paraAttr = 0;  // of the paragraph in which the text begins
};

// Letters that can no longer be read become black or white. Those with a colour behind them, and what is in
// filled frames, stay as they are.
void keepLegible(CWpDocument& document, TextFragment& text, const PastedGround& ground);

// For objects that come from a place where text is usually of the colour `from`: it takes that of text here.
void takeTextColor(CWpDocument& document, TextFragment& objects, uint32_t from, uint32_t to);

}  // namespace kx
