/*
 * Reads a double with std::from_chars where the library has it, and otherwise imitates its results
 * with strtod_l on a null-terminated copy.
 */
#include "engine/common/text/from_chars.h"

#ifndef __cpp_lib_to_chars
#include <locale.h>
#include <stdlib.h>

#include <cmath>
#include <string>
#include <string_view>
#endif

namespace kx {

#ifdef __cpp_lib_to_chars

std::from_chars_result FromChars(const char* first, const char* last, double& value) {
    return std::from_chars(first, last, value);
}

#else

std::from_chars_result FromChars(const char* first, const char* last, double& value) {
    // Created once and kept; a user's locale might expect a decimal comma.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const std::string_view text(first, last);
    // strtod also takes white space, hexadecimal digits and a plus sign.
    const std::string number(text.substr(0, text.find_first_not_of("0123456789.eE+-")));
    char* end = nullptr;
    // With a leading plus, `end` stays null and the input counts as invalid.
    const double read = number.starts_with('+') ? 0 : strtod_l(number.c_str(), &end, plain);
    if (!end || end == number.c_str()) return {first, std::errc::invalid_argument};
    const char* behind = first + (end - number.c_str());
    const std::string_view mantissa = std::string_view(number).substr(0, number.find_first_of("eE"));
    // A zero from "1e-999" is an underflow, but one from "0e5" is exact. `value` stays unchanged
    // on errors.
    if (std::isinf(read) || (read == 0 && mantissa.find_first_of("123456789") != mantissa.npos))
        return {behind, std::errc::result_out_of_range};
    value = read;
    return {behind, std::errc()};
}

#endif

}  // namespace kx
