// A sheet to put drawing objects on, and a window to see them in.
#pragma once

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/view/sheet_view.h"
#include "tests/formula/book.h"

namespace kx::sheet {

constexpr ColorValue kRed = ExplicitColor(0xFF0000), kBlue = ExplicitColor(0x0000FF);
constexpr uint16_t kRedPixel = 0xF800, kWhitePixel = 0xFFFF;

// Red. It ends in the middle of the range's last cell.
inline xlsShapeBase& AddShape(xlsSheet& sheet, std::unique_ptr<xlsShapeBase> shape,
                              std::u16string_view cells) {
    shape->anchor = {{parseRangeReference(cells).value(), 0, 0, 512, 128}};
    shape->fill.setForeColor(kRed);
    return *xlsDrawingList::of(sheet).append(std::move(shape));
}
inline xlsShapeBase& AddShape(xlsSheet& sheet, int32_t type, std::u16string_view cells) {
    return AddShape(sheet, ShapeFactory(type, sheet), cells);
}

// All that XLS files have, but for pictures, text effects and freeforms.
inline std::vector<int32_t> PresetTypes(xlsSheet& sheet) {
    std::vector<int32_t> types;
    for (int32_t type = 0; type <= kTextBoxShape; ++type) {
        if (type != kPictureShape && !IsTextEffectShapeType(type) && ShapeFactory(type, sheet))
            types.push_back(type);
    }
    return types;
}

struct ShapeWindow {
    static constexpr VxPoint kSize{480, 320};

    explicit ShapeWindow(xlsSheet& sheet) : view(sheet) {
        bitmap.create(kSize.x, kSize.y);
        view.resize(kSize, 96);
        sheet.window.showGridLines = false;
        sheet.window.selection().selectCell({500, 100});
    }

    std::vector<uint16_t> paint() {
        view.paint(bitmap);
        std::vector<uint16_t> pixels;
        for (int32_t y = 0; y < kSize.y; ++y)
            pixels.insert(pixels.end(), bitmap.pixels()->row16(y), bitmap.pixels()->row16(y) + kSize.x);
        return pixels;
    }
    int64_t redPixels() { return std::ranges::count(paint(), kRedPixel); }
    uint16_t at(VxPoint point) const { return bitmap.pixels()->row16(point.y)[point.x]; }

    SheetView view;
    EngineBitmap bitmap;
};

}  // namespace kx::sheet
