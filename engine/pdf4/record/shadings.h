// Converts the seven types of shading (ISO 32000-1 8.7.4.5) to display items. Returns null if there is
// nothing to draw.
#pragma once

#include "engine/pdf4/items/display_item.h"

class GfxAxialShading;
class GfxFunctionShading;
class GfxGouraudTriangleShading;
class GfxPatchMeshShading;
class GfxRadialShading;

namespace kx::pdf {

struct ShadedArea {
    CanvasMatrix matrix;  // from the shading's space to base units
    CanvasRect clip;      // the box to fill, in base units
};

std::unique_ptr<PdfDisplayItem> ShadingItem(GfxAxialShading& shading, const ShadedArea& area);
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxRadialShading& shading, const ShadedArea& area);
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxFunctionShading& shading, const ShadedArea& area);
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxGouraudTriangleShading& shading, const ShadedArea& area);
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxPatchMeshShading& shading, const ShadedArea& area);

}  // namespace kx::pdf
