#include "engine/xwp/model/location.h"

#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

bool CLocation::set(CLine* newLine, int32_t newIndex, int32_t newLogicalIndex) {
    clear();
    line = newLine;
    if (!line) return false;
    index = newIndex;
    logicalIndex = newLogicalIndex;
    return true;
}

bool CLocation::isValid() const { return line && index >= 0 && index <= line->getCharCount(); }

static bool IsLineSeam(const CLocation& end, const CLocation& start) {
    return start.index == 0 && end.line && end.index == end.line->getCharCount() &&
           end.line->getNextLine() == start.line;
}

bool CLocation::isSamePosition(const CLocation& other) const {
    if (line == other.line) return index == other.index;
    return IsLineSeam(*this, other) || IsLineSeam(other, *this);
}

CWpDocument* CLocation::getDocument() const { return isValid() ? line->getDocument() : nullptr; }

CTextChar* CLocation::getChar() const { return isValid() ? line->getChar(index) : nullptr; }

// ---- Edits

// New text gets the attributes of the character before it, or of the first one of the line, but is no list
// label, break or mark. Only within the text of a field it belongs to the field.
static CTextChar ModelForNewText(const CLocation& at) {
    const CTextChar* model = at.line->getChar(at.index > 0 ? at.index - 1 : 0);
    if (!model) return {};
    const bool inField = GetFieldSubKind(*model) & kFieldText;
    return withoutChange(*at.getDocument(), inField ? *model : CTextChar(model->attrIndex, 0));
}

bool CLocation::insertText(const char16_t* units, int32_t count, Undo undo) {
    CWpDocument* document = getDocument();
    if (!document || count <= 0) return false;
    return insertCharsAt(*document, *line, index, CTextCharArray(units, count, ModelForNewText(*this)), undo);
}

bool CLocation::deleteChar(Undo undo) {
    CWpDocument* document = getDocument();
    return document && deleteChars(*document, *line, index, 1, undo);
}

}  // namespace kx
