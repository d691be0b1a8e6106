// A drawing object that is its text, bent into one of forty forms (the shape types 136 to 175). The letters
// have the object's fill, line and shadow.
#pragma once

#include "engine/shape/geometry/shape_item.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/style/font.h"

namespace kx::sheet {

class xlsShapeWordArt final : public xlsShapeBase {
public:
    static constexpr int32_t kDefaultFontSize = 36;

    xlsShapeWordArt(xlsSheet& sheet, int32_t shapeType) : xlsShapeBase(sheet, shapeType) {}

    // Its alignments count as TextAlignX does. A `mode` of 1 is kept for letters below each other.
    TextEffectRecord effect{.fontSize = kDefaultFontSize, .alignment = static_cast<uint16_t>(TextAlignX::centre)};
    // Uses the font's name, size and styles.
    void setText(std::u16string_view letters, const xlsFont& font, TextAlignX alignment);
    xlsFont font() const;
    TextAlignX alignment() const;

    ObjectType getObjType() const override { return ObjectType::drawing; }
    void draw(Painter& painter, const SheetRect& frame) const override;

private:
    std::unique_ptr<xlsShapeBase> copy(xlsEditContext&) const override {
        return std::make_unique<xlsShapeWordArt>(*this);
    }
};

}  // namespace kx::sheet
