// Writes the theme part, which is the same for every document: colours and fonts are written explicitly, and
// the theme exists only because other programs expect one.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class CStream;
class OpcWriter;
struct ChartSurroundings;
namespace dml {
class DmlTheme;
}

// `part` is its name; it is related from `source`.
void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName = "Office 테마");

// The part with the colours and fonts of the original page of a chart.
void WriteThemeOverride(CStream& part, const ChartSurroundings& chart);
// The same for `copy`, the part of a chart that has been copied to a page with another theme. Nothing is
// written for a chart that has such a part, or looks the same without.
void KeepThemeOfChart(OpcWriter& package, const std::string& copy, const ChartSurroundings& chart,
                      const dml::DmlTheme& around);

}  // namespace kx
