// What becomes of text that is pasted at the caret, decided before anything is changed. Whoever carries it
// out (pasted_text.h) needs to know neither what the clip is nor what the place is like.
#pragma once

#include <cstdint>

namespace kx {

class CClipContent;
class CLine;
class CLocation;
class CWpDocument;
struct TextFragment;

// The mark that ends the last pasted paragraph, which has its format.
enum class LastMark : uint8_t {
    ofPlace,     // that of the paragraph at the caret, which keeps its format behind the text
    ofCutPlace,  // the same, but it gets back the format that it had before the text was cut there
    ofClip,      // that of the clip: nothing of the paragraph at the caret stays behind the text
    added,       // a new one, behind which the paragraph at the caret begins
};

struct PastePlan {
    CLine& paragraph;              // the first line of the one at the caret
    bool beginsParagraph = false;  // else the first pasted paragraph goes on with what is before it
    LastMark lastMark = LastMark::ofPlace;
    bool joinsRest = false;     // the last one goes on with what is behind it
    bool isOwnText = false;     // the text comes from this document
    bool isWhereItWas = false;  // and was cut there
};

// For text as it will come there (fit_to_place.h).
PastePlan planPaste(CWpDocument& document, const CClipContent& clip, const TextFragment& text);

// Whether what followed the clip when it was cut is at the caret again.
bool isWhereItWasCut(const CWpDocument& document, const CClipContent& clip);
// Whether nothing is seen between the place and the paragraph mark.
bool isAtParagraphEnd(CLocation place);

}  // namespace kx
