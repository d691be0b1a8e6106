// Texts that shrink with their box on a slide (Autofit::shrinkText), as those of placeholders do, stay within
// it: what an edit makes too high is shown smaller (text/text_scale.h), and larger again where there is room.
// A text that was higher than its box before stays as high: other programs have other fonts, and a file knows
// how large its text may be.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;

class TextsOnSlide {
public:
    explicit TextsOnSlide(CWpDocument& document) : m_document(document) {}

    // To be called before the change of a text or its frame. Null and frames of other kinds are allowed.
    void note(const CFrame* frame);
    // To be called after the layout of the change, within its undo step. What is typed next gets the same
    // scale. Letters whose size somebody has chosen in a smaller text keep it while that grows.
    void fit() const;

private:
    struct Text {
        int32_t frameId = 0;
        double height = 0;    // of its frame's
        int64_t letters = 0;  // how many
    };

    CWpDocument& m_document;
    std::vector<Text> m_texts;
};

}  // namespace kx
