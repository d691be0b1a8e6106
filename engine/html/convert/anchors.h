// The hyperlinks of a page, and the comments in those that we save.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/parse/attributes.h"
#include "engine/xwp/text/field_list.h"

namespace kx::html {

// For the attributes of an A tag in a page at `location`. Null when it has no address.
std::unique_ptr<CHyperlink> MakeHyperlink(const Attributes& anchor, std::string_view location);
// Null for an element that is no comment.
std::unique_ptr<CHyperlink> MakeComment(const Attributes& element);

}  // namespace kx::html
