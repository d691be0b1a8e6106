/*
 * Chooses where the outline of a shape type comes from. The tables of this folder are searched
 * first, and the entry that is found draws into an OutlineBox, whose finish gives the outline in
 * the frame's size. Types that no table has go to loadPreset, as do adjust values in drawing
 * units.
 */
#include "engine/sheet/shapes/outlines/outline.h"

#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/shapes/outlines/outline_box.h"

namespace kx::sheet {

namespace {

const OutlineEntry* FindOutline(int32_t shapeType) {
    for (const auto family : {kBasicOutlines, kLineOutlines, kArrowOutlines, kFlowchartOutlines,
                              kCalloutOutlines, kSolidOutlines, kBannerOutlines}) {
        const auto found = std::ranges::find(family, shapeType, &OutlineEntry::type);
        if (found != family.end()) return &*found;
    }
    return nullptr;
}

}  // namespace

ShapeOutline outlineOfType(int32_t shapeType, const ShapeAdjusts& adjusts, double width, double height) {
    const OutlineEntry* entry = adjusts.inDrawingUnits ? nullptr : FindOutline(shapeType);
    if (!entry) return loadPreset(shapeType, width, height, adjusts);
    OutlineBox box(shapeType, adjusts, width, height);
    entry->build(box);
    return box.finish();
}

}  // namespace kx::sheet
