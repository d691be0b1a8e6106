// What a chart of a document or a slide has from the page that it is on. RenderPackageChart draws it.
#pragma once

#include "engine/common/geometry.h"
#include "engine/ooxml/drawing/theme.h"

namespace kx {

struct ChartSurroundings {
    dml::DmlTheme theme;
    dml::DmlColorMap colorMap;
    VxPoint size;  // of its frame, in twips: its fonts and lines are meant for that
    bool isOnSlide = false;
};

}  // namespace kx
