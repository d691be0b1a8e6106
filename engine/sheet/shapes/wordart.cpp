/*
 * Translates between a sheet font, measured in twips, and the text effect record, measured in
 * points, that the drawing gets.
 */
#include "engine/sheet/shapes/wordart.h"

#include "engine/common/lengths.h"
#include "engine/sheet/shapes/shape_draw.h"

namespace kx::sheet {

namespace {

}  // namespace

// Replaces the whole record, so every field not named here returns to its default. The font's
// colour is dropped; font() reports that of the fill instead.
void xlsShapeWordArt::setText(std::u16string_view letters, const xlsFont& font, TextAlignX alignment) {
    effect = {.text = std::u16string(letters),
              .faceName = std::u16string(font.name.view()),
              .fontSize = font.height / kTwipsPerPoint,
              .alignment = static_cast<uint16_t>(alignment),
              .styles = {font.bold, font.italic, font.underline, font.strikeout}};
}

xlsFont xlsShapeWordArt::font() const {
    const auto [bold, italic, underline, strikeout] = effect.styles;
    return {RefString(effect.faceName),
            effect.fontSize * kTwipsPerPoint,
            fill.foreColor,
            bold != 0,
            italic != 0,
            underline != 0,
            strikeout != 0};
}

TextAlignX xlsShapeWordArt::alignment() const {
    // A stored number above justify counts as justify.
    return std::min(static_cast<TextAlignX>(effect.alignment), TextAlignX::justify);
}

void xlsShapeWordArt::draw(Painter& painter, const SheetRect& frame) const {
    ShapeDrawing drawing(*this, painter, frame);
    drawing.item.textEffect = effect;
    drawing.draw();
}

}  // namespace kx::sheet
