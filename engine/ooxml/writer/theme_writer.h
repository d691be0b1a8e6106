// Writes the theme part. But for the colours of a presentation it is the same for every document: colours and
// fonts are written explicitly, and the theme exists only because other programs expect one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kx {

class CStream;
class OpcWriter;
struct ChartSurroundings;
namespace dml {
class DmlTheme;
}

constexpr std::string_view kUsualThemeName = "Office 테마";
// Elements of a colour scheme ("a:hlink") with their colours, RRGGBB. Those that are missing are the usual
// ones.
using ThemeColors = std::vector<std::pair<std::string_view, uint32_t>>;
// `part` is its name; it is related from `source`.
void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName = kUsualThemeName, const ThemeColors& colors = {});

// The part with the colours and fonts of the original page of a chart.
void WriteThemeOverride(CStream& part, const ChartSurroundings& chart);
// The same for `copy`, the part of a chart that has been copied to a page with another theme. Nothing is
// written for a chart that has such a part, or looks the same without.
void KeepThemeOfChart(OpcWriter& package, const std::string& copy, const ChartSurroundings& chart,
                      const dml::DmlTheme& around);

}  // namespace kx
