// Requests about the slides of a presentation.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

// insertSlide to duplicateSlide, without insertTextBox.
struct SlideEvent {
    int32_t slide = 0;  // 0 is the current one
    int32_t layout = 0;
};

struct InsertTextBoxEvent {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 1500;
    int32_t height = 500;
};

struct SlideNoteEvent {
    int32_t slide = 0;
    std::u16string text;
};

// slideThumbnails to slideThumbnail: the picture fits into width x height.
struct SlideThumbnailEvent {
    int32_t slide = 0;
    int32_t width = 0;
    int32_t height = 0;
};

}  // namespace kx
