// A group that was turned as a whole is stored upright with an angle, so that it can be turned back.
#pragma once

#include <string>

namespace kx::pptx {

// `group` is a "p:grpSp" whose members have slide coordinates, and have been turned with it by `degrees`. It
// is returned as it is if it has members without an angle of their own: tables and charts.
std::string WithOwnAngle(std::string group, int32_t degrees);

}  // namespace kx::pptx
