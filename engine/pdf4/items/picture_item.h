// A decoded image and its position on the page.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

// The pixels, shared by all items that show the same image.
struct PdfImageContent {
    PixelBlockPtr bitmap;  // a mask block is a stencil for the item's colour; null when decoding failed
    PixelBlockPtr mask;    // the opacity, which may have another size; may be null
    bool interpolates = false;

    size_t memorySize() const;
};

class PdfPictureItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::picture;

    // The matrix converts the unit square, whose point (0, 0) is the image's top left corner, to base units.
    PdfPictureItem(std::shared_ptr<const PdfImageContent> content, const CanvasMatrix& matrix);

    Kind kind() const override { return kKind; }
    size_t memorySize() const override { return sizeof *this; }
    void draw(const RenderContext& context) const override;

    const PdfImageContent& content() const { return *m_content; }
    const CanvasMatrix& matrix() const { return m_matrix; }

private:
    void drawLevel(const RenderContext& context, const CanvasMatrix& matrix) const;
    void drawSlanted(const RenderContext& context, const CanvasMatrix& matrix) const;

    std::shared_ptr<const PdfImageContent> m_content;
    CanvasMatrix m_matrix;
};

constexpr CanvasRect kUnitSquare{0, 0, 1, 1};

}  // namespace kx::pdf
