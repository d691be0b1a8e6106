// A document with an editor and a view, on small pages, and its text as a test likes to read it.
#pragma once

#include <string>
#include <string_view>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

class CTable;

// In `shown` and `write`: | the caret, [ and ] the selection. In `shown` also: { } a field, < > a bookmark,
// ^1 a note's mark, @ an anchor, and a form feed for a page break. The last paragraph mark is left out.
std::string ShownText(CWpDocument& document, const CLine* first = nullptr);
// Everything that no layout changes.
std::string ModelDump(CWpDocument& document);

// ---- At the caret, past the history
void AddNote(CWpDocument& document, NoteSubKind kind, std::u16string_view text);
CTable& AddTable(CWpDocument& document, int32_t rows, int32_t columns);
CFrame& AddTextBox(CWpDocument& document, std::u16string_view text);

class EditedDocument : public CWpDocument {
public:
    explicit EditedDocument(std::string_view text = "|");

    CCaret& caret() const { return *m_Caret; }
    std::string shown() { return ShownText(*this); }
    // Offsets count the cells of the document's own text.
    CLocation at(int32_t offset);
    void select(int32_t anchor, int32_t end);
    void place(int32_t offset) { select(offset, offset); }
    void type(std::u16string_view keys);
};

}  // namespace kx
