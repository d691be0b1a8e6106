// Deletes pages that begin or end within a table. They share it with their neighbours, so they cannot be
// taken out whole as others are: their rows and text go, and what follows moves up.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// A row that runs over their edge loses the lines that it has on them. False if there is nothing to delete.
bool deletePagesOfSharedTables(CWpDocument& document, int32_t first, int32_t last);

}  // namespace kx
