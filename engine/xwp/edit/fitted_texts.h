// Text that an edit makes reach beyond its page would be neither seen nor printed. On a slide, lines that
// were not broken are broken at the sides of their box. If that is not enough the text is shown smaller
// (text/text_scale.h), and larger again where there is room; one that its file fits to its box stays within
// that. In other documents the box of the text moves up. What finds no room even so is kept.
//
// A text that was higher than its box before stays as high: other programs have other fonts, and a file knows
// how large its text may be. So what a text looks like depends on its words alone, not on the way to them.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;
struct EditorState;

// One for each edit. Those within the life of another leave it the texts that they have noted, so that each
// is fitted once for the whole step.
class FittedTexts {
public:
    explicit FittedTexts(CWpDocument& document);
    ~FittedTexts();
    FittedTexts(const FittedTexts&) = delete;
    FittedTexts& operator=(const FittedTexts&) = delete;

    // To be called before the change of a text or its frame. Null and frames of other kinds are allowed.
    void note(const CFrame* frame);
    // To be called after the layout of the change, within its undo step. Whether it has changed a text. What
    // is typed next gets the same scale. Letters whose size somebody has chosen in a smaller text keep it
    // while that grows.
    bool fit();

private:
    struct Text {
        int32_t frameId = 0;
        double height = 0;    // of its frame's
        int64_t beyond = 0;   // its page, in twips
        int64_t letters = 0;  // how many
    };

    bool fitOnSlide(CFrame& frame, const Text& before);

    CWpDocument& m_document;
    EditorState* m_editor;  // null in a document that is only read
    std::vector<Text> m_texts;
};

}  // namespace kx
