// Converts the shapes of a slide to frames of the word processor. Groups must have been resolved.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/ppt/edit/text_to_lines.h"
#include "engine/ppt/model/shape.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx {
class CPage;
}  // namespace kx

namespace kx::ppt {

// What a frame does not tell of its text, since it is resolved there (cf. ShapeTextFormat).
struct TextAsRead {
    int32_t fittedScale = 0;      // found by the reader; 0 if it had not to look for one
    bool isFitted = false;        // once it is opened again, whatever has been typed
    bool isBlockCentred = false;  // the frame has only the alignments of the lines
};
using TextsAsRead = std::map<const CFrame*, TextAsRead>;

// SlideShape::textPicture, by the ids of the frames with the text.
using TextPictures = std::map<int32_t, std::unique_ptr<CPictureFrame>>;

// The new frames have ids and belong to the page, but are not in a list yet.
class FrameConverter {
public:
    // `background` is the visible background of the slide, its own or a master's.
    FrameConverter(CWpDocument& document, CPage& page, const ShapeFillFormat& background)
        : text(document), m_document(document), m_page(page), m_background(background) {}

    // Most shapes become one frame, an empty group none.
    void ConvertShapeToFrame(const SlideShape& shape, std::vector<std::unique_ptr<CFrame>>& frames);
    std::unique_ptr<CFrame> convertBackground();
    std::unique_ptr<CFrame> ConvertNotesPlaceholders(const SlideShape& notes);

    TextConverter text;
    TextsAsRead textsAsRead;
    TextPictures textPictures;

private:
    std::unique_ptr<CFrame> ConvertGroupToFrame(const SlideShape& group);
    std::unique_ptr<CFrame> ConvertTableGroup(const SlideShape& table);  // tables.cpp
    std::unique_ptr<CFrame> convertCell(const SlideShape& cell, const VxRect& rect);
    std::unique_ptr<CFrame> convertPicture(const SlideShape& shape);
    std::unique_ptr<CPictureFrame> convertTextPicture(const SlideShape& shape);
    std::unique_ptr<CFrame> convertTextShape(const SlideShape& shape);

    const ShapeFillFormat& fillOf(const SlideShape& shape) const;
    // Replaces the frame if it is filled with a picture.
    void ApplyFillToFrame(const ShapeFillFormat& fill, std::unique_ptr<CFrame>& frame);
    void applyImage(const SlideImage& image, const ShapePicture& look, CPictureFrame& frame);
    void applyText(const SlideShape& shape, CFrame& frame);

    CWpDocument& m_document;
    CPage& m_page;
    const ShapeFillFormat& m_background;
};

}  // namespace kx::ppt
