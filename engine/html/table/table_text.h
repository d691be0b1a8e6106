// A page as the text of a sheet, with tabs between the cells: programs hand out tables as web pages under the
// name of a workbook.
#pragma once

#include <string>
#include <string_view>

namespace kx::html {

// Text beside the tables has lines of its own. A merged cell has its text in the first of its places.
std::u16string ReadTableText(std::string_view page);

}  // namespace kx::html
