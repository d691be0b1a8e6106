// The texts of a slide's placeholders, and of boxes whose file says that they shrink theirs, stay on their
// slide and out of the placeholders around. One that has no room with its own sizes is shown smaller, so that
// it fits into its frame (text/text_scale.h), as readers show it, too.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;

enum class TextRoom : uint8_t {
    none,     // partly beyond the slide, or in the place of another text
    onSlide,  // but higher than its frame, though it is smaller already, or should be (Autofit::shrinkText)
    enough,
};

// To be called before each edit of a text. Null is allowed.
void noteTextOnSlide(CWpDocument& document, const CFrame* frame);
// Frames of other kinds have none; so has null.
TextRoom getTextRoom(CWpDocument& document, const CFrame* frame);
// To be called after the layout of an edit, within its undo step: a text that has less room than `before`
// gets smaller, and so does what is typed next.
void keepTextOnSlide(CWpDocument& document, CFrame& frame, TextRoom before);
// The same after words were deleted, or the frame was made larger: a text that is shown smaller than it is
// grows again as far as there is room. What somebody has chosen then stays. Null is allowed.
void growTextOnSlide(CWpDocument& document, const CFrame* frame);

// Texts that a command changes in several places: one that has become higher gets smaller as far as it has
// less room than before, and one that has become lower grows.
class TextsOnSlide {
public:
    enum class Change : uint8_t {
        words,
        letters,  // those that somebody has made larger or smaller stay as they are
        paragraphs,
        frames,  // their size
    };

    TextsOnSlide(CWpDocument& document, Change change) : m_document(document), m_change(change) {}

    // To be called before the change of a text. Null is allowed, and so is a text that is known.
    void note(const CFrame* frame);
    void fitAgain() const;

private:
    struct Text {
        int32_t frameId = 0;
        int32_t height = 0;
        int64_t sizes = 0;  // of all letters
        TextRoom room = TextRoom::none;
    };

    CWpDocument& m_document;
    Change m_change;
    std::vector<Text> m_texts;
};

}  // namespace kx
