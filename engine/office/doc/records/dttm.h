// A date and time ([MS-DOC] 2.9.72 DTTM), and the form in which packages have one: "2020-02-03T04:05:00Z".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx::doc {

// Empty for none, and for an invalid date, since other programs refuse to open a package with one.
std::u16string DateOfDttm(uint32_t dttm);
// 0 for an invalid date, and for one before 1900 or after 2411.
uint32_t DttmOfDate(std::u16string_view date);

}  // namespace kx::doc
