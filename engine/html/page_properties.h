// What the head of a page says of the document, as the properties that any format has, and the way back.
#pragma once

#include "engine/office/storage/document_properties.h"

namespace kx::html {

class HtmlTextBuffer;
struct HtmlDocumentElement;

DocumentProperties ReadPageProperties(const HtmlDocumentElement& page);
// As TITLE and META elements.
void WritePageProperties(HtmlTextBuffer& out, const DocumentProperties& properties);

}  // namespace kx::html
