// What the drop-down list of a sheet is for. Most are made by the program that shows the workbook.
#pragma once

#include <cstdint>
#include <span>

namespace kx::xls {

// [MS-XLS] 2.5.147 FtLbsData: some values of `lct`.
enum class ListPurpose : uint8_t { control = 0, pivotPage = 1, autoFilter = 3, pivotField = 7 };

// `record` is the data of an Obj record. Returns `control` for one without a list.
ListPurpose ListPurposeOf(std::span<const uint8_t> record);

}  // namespace kx::xls
