// What users may still do on a protected sheet: the bits of EnhancedProtection of [MS-XLS]. The model
// keeps what XLSX says of it, see xlsSheet::protectionOptions.
#pragma once

#include "engine/sheet/model/sheet.h"

namespace kx::xls {

constexpr uint16_t kProtectionFeature = 2;  // ISFPROTECTION
constexpr int kAllowsObjects = 0, kAllowsScenarios = 1;

uint32_t AllowedOperationsOf(const sheet::xlsSheet& sheet);
void AllowOperations(sheet::xlsSheet& sheet, uint32_t operations);

}  // namespace kx::xls
