/*
 * Translates the protection options of a sheet, kept by name, to a bit mask and back. Both
 * directions walk the same table, in which the position of an entry is the number of its bit. The
 * senses are opposite: a set bit allows an operation, a true option forbids it.
 */
#include "engine/office/xls/allowed_operations.h"

#include "engine/common/xml/xml_values.h"
#include "engine/office/xls/record_ids.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The attributes of ECMA-376 18.3.1.85, in the order of the bits. They tell what is forbidden.
struct Operation {
    const char* name;
    // Applies when the sheet has no option of that name.
    bool isUsuallyForbidden;
};
constexpr Operation kOperations[] = {
    {"objects", false},      {"scenarios", false},         {"formatCells", true},
    {"formatColumns", true}, {"formatRows", true},         {"insertColumns", true},
    {"insertRows", true},    {"insertHyperlinks", true},   {"deleteColumns", true},
    {"deleteRows", true},    {"selectLockedCells", false}, {"sort", true},
    {"autoFilter", true},    {"pivotTables", true},        {"selectUnlockedCells", false},
};

}  // namespace

uint32_t AllowedOperationsOf(const xlsSheet& sheet) {
    // Without any options bits 0, 1, 10 and 14 are set, which gives 0x4403.
    uint32_t allowed = 0, bit = 1;
    for (const Operation& operation : kOperations) {
        const auto option = sheet.protectionOptions.find(operation.name);
        const std::optional<bool> isForbidden =
            option == sheet.protectionOptions.end() ? std::nullopt : ParseBoolean(option->second);
        if (!isForbidden.value_or(operation.isUsuallyForbidden)) allowed |= bit;
        bit <<= 1;
    }
    return allowed;
}

void AllowOperations(xlsSheet& sheet, uint32_t operations) {
    int bit = 0;
    for (const Operation& operation : kOperations) {
        const bool isForbidden = !Bit(operations, bit++);
        // Only departures from the usual state are stored, so 0x4403 removes all the names of the
        // table from the options.
        if (isForbidden == operation.isUsuallyForbidden)
            sheet.protectionOptions.erase(operation.name);
        else
            sheet.protectionOptions[operation.name] = std::string(1, isForbidden ? '1' : '0');
    }
}

}  // namespace kx::xls
