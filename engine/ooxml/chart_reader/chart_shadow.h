// The shadow of a whole chart. Its frame draws it, since the picture of a chart ends at its border.
#pragma once

#include <optional>
#include <string>

#include "engine/ooxml/drawing/resolved_look.h"

namespace kx {
class OpcPackage;
}

namespace kx::chart {

// Nothing for a chart without one, or one that cannot be read.
std::optional<dml::ResolvedShadow> ReadChartShadow(const OpcPackage& package, const std::string& part,
                                                   const dml::ThemeContext& theme);

}  // namespace kx::chart
