// Opens web pages into the word processor's model: HTML files, and MHT messages with their pictures.
//
//   parse/     from bytes to a tree of elements
//   css/       style sheets, and the properties that they give each element
//   convert/   from the tree to paragraphs and frames; table/ has the tables
//   export/    from a document to HTML
//   mht/       MIME messages
//   text/      the strings and names shared by all of these
//
// This reader is for a word processor and is not a browser: it ignores unknown elements and keeps the text in
// them. Sizes in percent are relative to the width that the document has when it is read.
#pragma once

#include <memory>
#include <string>

#include "engine/html/page_source.h"
#include "engine/html/text_around.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

// An OpenFilter for both, depending on the document's type. An empty file, and a message without a page, are
// treated as damaged.
std::unique_ptr<DocumentFilter> OpenHtmlDocument(CWpDocument& document, const std::string& path,
                                                 const std::string& password);

// The same for data in memory.
std::unique_ptr<DocumentFilter> OpenHtmlPage(html::Resource page, html::PageSource source = {},
                                             const html::TextAround* around = nullptr);
std::unique_ptr<DocumentFilter> OpenMhtMessage(std::string_view message);

}  // namespace kx
