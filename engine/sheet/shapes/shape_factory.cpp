/*
 * Picks the class of a drawing object by testing its shape type against one family after another.
 * The preset class comes last and takes what has an outline but matched no earlier test, so a type
 * that needs its own class must be tested before it.
 */
#include "engine/sheet/shapes/shape_factory.h"

#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/line_shape.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/preset_shape.h"
#include "engine/sheet/shapes/wordart.h"

namespace kx::sheet {

std::unique_ptr<xlsShapeBase> ShapeFactory(int32_t shapeType, xlsSheet& sheet) {
    if (shapeType == kPictureShape) return std::make_unique<xlsShapeImage>(sheet);
    if (shapeType == kFreeformShape) return std::make_unique<xlsShapeScribble>(sheet);
    if (IsLineType(shapeType)) return std::make_unique<xlsShapeLine>(sheet, shapeType);
    if (IsTextEffectShapeType(shapeType)) return std::make_unique<xlsShapeWordArt>(sheet, shapeType);
    if (shapeType == kChartShape || !HasPresetOutline(shapeType)) return nullptr;
    return std::make_unique<xlsShapePreset>(sheet, shapeType);
}

}  // namespace kx::sheet
