// The properties that a chart in a document or on a slide gets from its surroundings, for RenderPackageChart.
#pragma once

#include "engine/common/geometry.h"
#include "engine/ooxml/drawing/theme.h"

namespace kx {

struct ChartSurroundings {
    dml::DmlTheme theme;
    dml::DmlColorMap colorMap;
    VxPoint size;  // of its frame, in twips: its fonts and lines are relative to that
    bool isOnSlide = false;
};

}  // namespace kx
