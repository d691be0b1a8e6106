// std::from_chars for doubles, which the C++ library of phones lacks. There it takes neither "inf" nor "nan".
#pragma once

#include <charconv>

namespace kx {

std::from_chars_result FromChars(const char* first, const char* last, double& value);

}  // namespace kx
