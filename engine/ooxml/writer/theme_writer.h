// Writes the theme part, which is the same for every document: colours and fonts are written explicitly, and
// the theme exists only because other programs expect one.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class CStream;
class OpcWriter;
struct ChartSurroundings;

// `part` is its name; it is related from `source`.
void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName = "Office 테마");

// The part with the colours and fonts of the original page of a chart.
void WriteThemeOverride(CStream& part, const ChartSurroundings& chart);

}  // namespace kx
