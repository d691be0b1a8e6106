/*
 * Gathers the threaded entries of each cell into one text while the part is parsed, then writes
 * that text as the comment of any cell whose comment is empty. sumUpIn reads only what the parse
 * has collected, so it has to run afterwards.
 */
#include "engine/ooxml/xlsx_reader/comment_threads.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"

namespace kx::xlsx {

void CommentThreadReader::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "threadedComment") {
        const AttributeReader attributes(event);
        const std::optional<sheet::CellPosition> cell = ParseCellName(attributes.text("ref"));
        m_current = cell ? &m_threads[*cell] : nullptr;
        event.skip = !cell;
        if (!cell) return;
        const std::string_view parent = attributes.text("parentId");
        // A reply stores the id of its parent, not its own, so it leaves the thread with the id
        // that the first entry gave it.
        m_current->id = Utf8ToEngineString(parent.empty() ? attributes.text("id") : parent);
    } else {
        event.skip = name != "ThreadedComments" && name != "text";
    }
}

void CommentThreadReader::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) != "text" || !m_current || event.text.empty()) return;
    RefString& text = m_current->text;
    // Entries "a" and "b" on one cell give "a", a line break, then "b".
    text += (text.isEmpty() ? "" : "\n") + Utf8ToEngineString(event.text);
}

void CommentThreadReader::sumUpIn(sheet::CellCommentList& comments) const {
    for (const auto& [cell, thread] : m_threads) {
        if (thread.text.isEmpty() || !comments.textAt(cell).isEmpty()) continue;
        comments.addOrReplace(cell, thread.text);
        comments.find(sheet::xlsCellRange(cell))->author = AuthorOfThread(thread.id);
    }
}

}  // namespace kx::xlsx
