// The field part and the bookmark part, which define the marks in a note's text by their ids.
#pragma once

#include <set>

#include "engine/note/format/element.h"

namespace kx {
class CBookmarkList;
class CFieldList;
}  // namespace kx

namespace kx::note {

void buildFieldList(Element root, CFieldList& fields);
// Writes the fields with these ids.
void writeFieldPart(XmlElementNode& root, const CFieldList& fields, const std::set<int32_t>& ids);

void ReadBookmarkList(Element root, CBookmarkList& bookmarks);
void writeBookmarkPart(XmlElementNode& root, const CBookmarkList& bookmarks);

}  // namespace kx::note
