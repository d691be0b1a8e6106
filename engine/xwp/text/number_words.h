// Numbers in English words, and with the ending of an ordinal number.
#pragma once

#include <cstdint>
#include <string>

namespace kx {

// "One", "Twenty-one". In digits outside of 1 to 9999.
std::string CardinalInWords(int32_t number);
// "First", "Twenty-first". The same.
std::string OrdinalInWords(int32_t number);
// "1st", "12th".
std::string OrdinalInDigits(int32_t number);

}  // namespace kx
