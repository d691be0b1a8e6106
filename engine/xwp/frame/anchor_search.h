// Finds the anchor of a frame in the text.
#pragma once

#include <cstdint>

namespace kx {

class CLocation;
class CWpDocument;

// Searches all text that the document shows, tables, groups and text boxes included.
bool findAnchorAnywhere(CWpDocument& document, int32_t frameId, CLocation& location);

}  // namespace kx
