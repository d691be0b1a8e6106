// Links that lead to another place of the same document: lines of a table of contents, anchors of web pages,
// slides. Their target is '#' and the name of a bookmark, or a ppt::ShowLink. Users give, and see on its
// pages, the number that a slide has now; the document has that in its file.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace kx {

class CHyperlink;
class CWpDocument;
struct EngineContext;

// Empty for links that lead elsewhere.
std::u16string TargetWithin(const CWpDocument& document, const CHyperlink& link);
// The address to store for one that a user gives.
std::u16string StoredTarget(const CWpDocument& document, std::u16string_view given);

struct LinkedPlace {
    int32_t page = 1;
    int32_t top = 0;  // twips below the top of the page
};

// Reads on as far as needed. Empty for other targets, and for names that nothing in the document has.
std::optional<LinkedPlace> FindLinkedPlace(const EngineContext& context, std::u16string_view target);

}  // namespace kx
