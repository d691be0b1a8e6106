// The custom outline of a VML shape: a path, whose numbers may be adjust values or the results of formulas
// (ECMA-376 Part 4, 19.1.2.14 and 19.1.2.4).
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

// Returns false for an invalid path, and for one whose numbers are not coordinates: some programs write paths
// for which the necessary formulas are missing.
bool IsVmlPath(std::string_view path);

// `formulas` are the texts of the eqn attributes. Unknown commands are skipped with their numbers; missing
// numbers are 0.
std::shared_ptr<CustomGeometry> ConvertVmlGeometry(std::string_view path,
                                                   std::span<const std::string> formulas, VxPoint origin,
                                                   VxPoint size);

// Lines between the points, in a frame that begins at their corner. A side of this size that is 0 is that of
// their bounds.
std::shared_ptr<CustomGeometry> ConvertVmlPolyline(std::span<const VxPoint> points, VxPoint size);

}  // namespace kx::vml
