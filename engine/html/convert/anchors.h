// The hyperlinks of a page.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/parse/attributes.h"
#include "engine/xwp/text/field_list.h"

namespace kx::html {

// For the attributes of an A tag in a page at `location`. Null when it has no address.
std::unique_ptr<CHyperlink> MakeHyperlink(const Attributes& anchor, std::string_view location);

}  // namespace kx::html
