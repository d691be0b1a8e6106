// Tells the links to places in a document from those to other files. Readers store both as bookmarks.
#pragma once

#include <optional>
#include <string_view>

namespace kx {

class CHyperlink;
class CWpDocument;

// The name of the bookmark that a link leads to; nothing for other links.
std::optional<std::u16string_view> getLinkedPlace(const CWpDocument& document, const CHyperlink& link);

}  // namespace kx
