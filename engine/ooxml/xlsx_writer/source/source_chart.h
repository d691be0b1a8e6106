// A chart that is saved as its file has it, but for the cells that it names and for the copy of their values,
// from which some programs draw.
#pragma once

#include <optional>
#include <string>

namespace kx::xlsx {
class XlsxWorkbook;
}

namespace kx::xlsx::writer {

// Nothing for a part that stays as it is, be it because it is too damaged to be changed.
std::optional<std::string> ChartToday(const XlsxWorkbook& file, const std::string& part);

}  // namespace kx::xlsx::writer
