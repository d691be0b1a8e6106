// The border and background of a frame, a shape of Office's set. Most are plain boxes.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/draw_object.h"

namespace kx {

class CPresetShape : public CDrawObject {
public:
    enum Kind : int32_t {
        kPlainBox = -1,  // what nobody has given a form
        kRectangle = 1,
        kTextBox = 202,
    };

    explicit CPresetShape(Kind kind = kPlainBox) : m_nKind(kind) {}
    // With the form of any kind. Null only for numbers above all kinds.
    static std::unique_ptr<CPresetShape> create(int32_t kind, const VxRect& rect);
    std::unique_ptr<CDrawObject> clone() const override;

    int32_t m_nKind;  // as Office numbers them (MSOSPT)

    // In a box of 1000 by 1000: where its text goes, and how far the outline reaches.
    VxRect m_rcText{0, 0, 1000, 1000};
    VxRect m_rcExtent{0, 0, 1000, 1000};
    // What it leaves of a frame of this size for the text.
    FrameInsets getTextInsets(int32_t width, int32_t height) const;

    // What a 3D effect covers, measured from the frame's top left corner.
    std::optional<VxRect> m_EffectExtent;

    bool isTextEffect() const { return m_nKind >= 136 && m_nKind <= 175; }
    bool isLine() const { return m_nKind == 20 || (m_nKind >= 32 && m_nKind <= 40); }  // connectors too

    void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) override;
    bool hitTest(int32_t x, int32_t y, const CFrame& frame) const override;
};

}  // namespace kx
