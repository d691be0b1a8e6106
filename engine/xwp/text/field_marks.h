// Fields in the text: a mark with the field's id at each end, and between them the text that the field shows.
//
// The editor inserts a whole field at once. A reader opens and closes it where its file does, and the text
// read in between belongs to the field.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

class CLine;
class CLocation;
class CWpDocument;

// ---- Add a field to the document's list and to its text. Null, and nothing is added, for an invalid place
// and while master pages are edited.

CField* addFieldAtLocation(CWpDocument& document, std::unique_ptr<CField> field, const CLocation& place);
// Only the start mark. The place moves behind it.
CField* addFieldAtPosition(CWpDocument& document, std::unique_ptr<CField> field, CLocation& place);

// ---- For a field that is in the list. False for an invalid place.

bool InsertField(CWpDocument& document, const CField& field, const CLocation& place);
// The place moves behind the mark.
bool OpenFieldAt(CWpDocument& document, const CField& field, CLocation& place);
// The text since its start mark becomes the link's.
bool CloseHyperlinkAt(CWpDocument& document, CHyperlink& link, CLocation& place);
// Replaces the text of the field around the caret by the field's new text. False when the caret is in no
// field.
bool UpdateFieldTextAtCaret(CWpDocument& document, const CField& field);

// Whether the field began before this line and goes on in it.
bool continuesField(const CLine& line, int32_t fieldId);

// ---- For readers that build their lines themselves

// `part` is kFieldStart or kFieldEnd.
CTextChar FieldMark(const CField& field, FieldSubKind part, int32_t attrIndex = 0);
CTextChar BookmarkMark(int32_t bookmarkId, BookmarkSubKind end);
// The sub-kind of a field's characters; `part` is its start, its text or its end.
uint8_t FieldMarkSubKind(const CField& field, uint8_t part);

}  // namespace kx
