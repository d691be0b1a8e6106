// Rows of fields as text, the way programs exchange cells: tabs between the fields, a line end behind each
// row. A field with a tab or line end in it stands in quotation marks, and its own are doubled.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace kx {

std::u16string AsField(std::u16string_view text);
// visit(line, field, text), counted from 0. A line end at the very end begins no line.
void ForEachField(std::u16string_view text,
                  const std::function<void(int32_t, int32_t, std::u16string_view)>& visit);

}  // namespace kx
