// A path that is filled with a colour or a gradient, or stroked.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

class PdfPathItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::path;

    // The matrix converts the units of the path, its stroke and its shading to base units.
    PdfPathItem(CanvasPath path, const CanvasMatrix& matrix, std::shared_ptr<const Shader> shading = nullptr);
    PdfPathItem(CanvasPath path, const CanvasMatrix& matrix, StrokeStyle stroke);

    Kind kind() const override { return kKind; }
    size_t memorySize() const override;
    void draw(const RenderContext& context) const override;

    bool isStroked() const { return m_stroke != nullptr; }
    bool isShaded() const { return m_shading != nullptr; }

private:
    void fill(const RenderContext& context, const CanvasMatrix& matrix, CanvasPaint& paint) const;
    void stroke(const RenderContext& context, const CanvasMatrix& matrix, CanvasPaint& paint) const;

    CanvasPath m_path;
    CanvasMatrix m_matrix;
    std::unique_ptr<const StrokeStyle> m_stroke;
    std::shared_ptr<const Shader> m_shading;
};

// The bounding box of a stroked path, in base units.
CanvasRect StrokeBounds(const CanvasPath& path, const CanvasMatrix& matrix, const StrokeStyle& stroke);

}  // namespace kx::pdf
