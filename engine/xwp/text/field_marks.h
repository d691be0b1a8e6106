// Fields in the text: a mark with the field's id at each end, and between them what the field shows.
//
// The editor inserts a field whole. A reader opens one where its file does, reads on, and closes it where
// that does: the text between becomes what the field shows.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

class CLine;
class CLocation;
class CWpDocument;

// ---- Into the document's list and its text at once. Null, and the field is gone, where there is no text at
// the place and while master pages are edited.

CField* addFieldAtLocation(CWpDocument& document, std::unique_ptr<CField> field, const CLocation& place);
// The start mark alone. The place goes on behind it.
CField* addFieldAtPosition(CWpDocument& document, std::unique_ptr<CField> field, CLocation& place);

// ---- Of a field that the list has. False for an invalid place.

bool InsertField(CWpDocument& document, const CField& field, const CLocation& place);
// The place goes on behind the mark.
bool OpenFieldAt(CWpDocument& document, const CField& field, CLocation& place);
// The text since its start mark becomes the link's.
bool CloseHyperlinkAt(CWpDocument& document, CHyperlink& link, CLocation& place);
// Shows the field's text in place of that around the caret. False when the caret is in no field.
bool UpdateFieldTextAtCaret(CWpDocument& document, const CField& field);

// ---- For readers that make their lines themselves

// `part` is kFieldStart or kFieldEnd.
CTextChar FieldMark(const CField& field, FieldSubKind part, int32_t attrIndex = 0);
CTextChar BookmarkMark(int32_t bookmarkId, BookmarkSubKind end);
// The sub-kind of a field's characters; `part` is its start, its text or its end.
uint8_t FieldMarkSubKind(const CField& field, uint8_t part);

}  // namespace kx
