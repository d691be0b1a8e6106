// The properties of a page in its tv:page: format, name, tags and videos. Relationships are handled by the
// reader and the writer.
#pragma once

#include "engine/note/format/element.h"

namespace kx {
class CPage;
}

namespace kx::note {

void ReadPageProperties(Element element, CPage& page);

// `kind` is its template, or what kind of master page it is; `id` that of its first column, 0 for none.
void writePageProperties(XmlElementNode& element, const CPage& page, int32_t kind, int32_t id);

}  // namespace kx::note
