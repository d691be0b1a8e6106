// The theme part of the packages that we write. It is the same for every document: writers give their colours
// and fonts in full, and a theme is there only because other programs expect one.
#pragma once

#include <string>
#include <string_view>

namespace kx {

class CStream;
class OpcWriter;
struct ChartSurroundings;

// As the part of that name, related from `source`.
void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName = "Office 테마");

// The part by which a chart keeps the colours and fonts of the page that it was made for.
void WriteThemeOverride(CStream& part, const ChartSurroundings& chart);

}  // namespace kx
