// Carries the changes of a table into its "a:tbl", cell by cell. New rows and columns are like their
// neighbours, so all of them go on following the table's style.
#pragma once

#include <string>

#include "engine/ooxml/writer/xml_merge.h"

namespace kx::pptx {

std::string RewriteTable(XmlSource source, const Change& change);

}  // namespace kx::pptx
