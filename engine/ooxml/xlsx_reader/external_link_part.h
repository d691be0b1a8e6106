// The part that keeps what a workbook knows of another (ECMA-376 18.14).
#pragma once

#include "engine/ooxml/package/package.h"
#include "engine/sheet/model/workbook.h"

namespace kx::xlsx {

// By the id of the workbook part's relationship. What is missing or damaged stays empty.
sheet::XlsxExternalReference ReadExternalLink(OpcPackage& package, const std::string& id);

}  // namespace kx::xlsx
