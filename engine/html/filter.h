// Opens web pages into the word processor's model: HTML files, and MHT messages with their pictures.
//
//   parse/     from bytes to a tree of elements
//   css/       style sheets, and what they say of each element
//   convert/   from the tree to paragraphs and frames; table/ has the tables
//   export/    the way back, from a document to HTML
//   mht/       MIME messages
//   text/      the strings and names that all of these share
//
// This is the reader of a word processor and no browser: what it does not know, it passes over, and keeps the
// text within. Sizes in percent are of the width that the document has when it is read.
#pragma once

#include <memory>
#include <string>

#include "engine/html/page_source.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {

// An OpenFilter for both, by the document's type. An empty file, and a message without a page, are damaged.
std::unique_ptr<DocumentFilter> OpenHtmlDocument(CWpDocument& document, const std::string& path,
                                                 const std::string& password);

// The same for what is in memory.
std::unique_ptr<DocumentFilter> OpenHtmlPage(html::Resource page, html::PageSource source = {});
std::unique_ptr<DocumentFilter> OpenMhtMessage(std::string_view message);

}  // namespace kx
