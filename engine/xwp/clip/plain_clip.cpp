#include "engine/xwp/clip/plain_clip.h"

#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

static void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                            bool inCell);

static void AppendPlainText(const CWpDocument& document, const CFrame& frame, std::u16string& text, bool inCell) {
    if (const CTable* table = frame.getTable(); table && !inCell) {
        for (const auto& row : table->getRowFrames()) {
            if (!row.empty() && row.front() != table->getFirstCell()->getFrame()) text += u"\r\n";
            for (const CFrame* cell : row) {
                if (cell != row.front()) text += u'\t';
                AppendPlainText(document, *cell, text, true);
                // Its paragraphs are separated, not ended, by a blank.
                if (text.ends_with(u' ')) text.pop_back();
            }
        }
    }
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        AppendPlainText(document, line->m_Chars, text, inCell);
    }
}

static void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                            bool inCell) {
    PlainCharacters characters(document);
    for (const CTextChar& cell : cells) {
        if (IsDeleted(cell)) continue;
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && frame->getTable() && inCell) {
            for (const CFrame* held : frame->getTable()->getCellFrames())
                AppendPlainText(document, *held, text, true);
        } else if (frame && frame->getTable()) {
            AppendPlainText(document, *frame, text, false);
        } else if (IsLineEndChar(cell)) {
            text += inCell ? u" " : u"\r\n";
        } else if (frame || cell.getKind() == CharKind::note) {
            text += u' ';
        } else {
            text += characters.read(nullptr, cell);
        }
    }
}

std::u16string toPlainClip(const CWpDocument& document, const CTextCharArray& cells) {
    std::u16string text;
    AppendPlainText(document, cells, text, false);
    return text;
}

std::u16string toPlainClip(const CWpDocument& document, const CFrame& frame) {
    std::u16string text;
    AppendPlainText(document, frame, text, false);
    return text;
}

}  // namespace kx
