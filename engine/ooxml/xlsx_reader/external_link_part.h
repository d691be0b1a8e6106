// The part with the cached data of another workbook (ECMA-376 18.14).
#pragma once

#include "engine/ooxml/package/package.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {
class xlsFormulaEngine;
}

namespace kx::xlsx {

// By the id of the workbook part's relationship. What is missing or damaged stays empty.
sheet::XlsxExternalReference ReadExternalLink(OpcPackage& package, const std::string& id);

// Lets formulas refer to the workbook of the link, and calculate with the values that the file has kept of
// it.
void AddLinkedBook(sheet::XlsxExternalReference& link, sheet::xlsFormulaEngine& engine);

}  // namespace kx::xlsx
