// Hyperlinks, comments and bookmarks: they are in lists of the document, and the text has marks with their
// ids.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "engine/common/xml/element_handler.h"
#include "engine/xwp/model/text_char.h"

namespace kx {
class CHyperlink;
class CWpDocument;
}  // namespace kx

namespace kx::docx {

class SourceText;

// In the document's list. "#name" leads to a bookmark. `frame` is the one that it leads from; null for text.
// Null for an empty address.
CHyperlink* ConvertHyperlink(CWpDocument& document, std::string_view address, CFrame* frame = nullptr);

class DocxBookmarkList {
public:
    DocxBookmarkList(CWpDocument& document, SourceText& text) : m_document(document), m_sourceText(text) {}

    // The mark for w:bookmarkStart or w:bookmarkEnd. Nothing for other elements, and for an end without a
    // start.
    std::optional<CTextChar> read(const ElementEvent& event);

private:
    CWpDocument& m_document;
    SourceText& m_sourceText;
    std::unordered_map<int32_t, int32_t> m_open;  // the document's ids, by those of the file
};

}  // namespace kx::docx
