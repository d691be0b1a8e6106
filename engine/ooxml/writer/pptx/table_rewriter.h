// Merges the changes of a table into its "a:tbl", cell by cell. New rows and columns are copies of adjacent
// ones, so that they use the table's style too.
#pragma once

#include <string>

#include "engine/ooxml/writer/xml_merge.h"

namespace kx::pptx {

std::string RewriteTable(XmlSource source, const Change& change);

}  // namespace kx::pptx
