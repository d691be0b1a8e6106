// The outline that a VML shape defines itself: a path, whose numbers may be adjust values or the results of
// formulas (ECMA-376 Part 4, 19.1.2.14 and 19.1.2.4).
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/common/geometry.h"

namespace kx {
struct CustomGeometry;
}

namespace kx::vml {

// False for no path, and for one with numbers that are no coordinates: some programs write there what only
// formulas that they leave out could explain.
bool IsVmlPath(std::string_view path);

// `formulas` are the texts of the eqn attributes. Commands that are not known are left out with their
// numbers; missing numbers are 0.
std::shared_ptr<CustomGeometry> ConvertVmlGeometry(std::string_view path,
                                                   std::span<const std::string> formulas, VxPoint origin,
                                                   VxPoint size);

// Lines from point to point, in a frame that just holds them.
std::shared_ptr<CustomGeometry> ConvertVmlPolyline(std::span<const VxPoint> points);

}  // namespace kx::vml
