// A document that is not laid out, in a short notation.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/common/text/utf8.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "tests/docx/docx_document.h"

namespace kx {

// Paragraphs end with "|", pages with "||". Links and comments are in <>, bookmarks in (), frames in {},
// the rows of a table in [] and notes behind "^"; "#" is a page number. Marks for a save are left out.
inline std::string Outline(const CWpDocument& document, const CFrame& frame) {
    std::string text;
    if (const CTable* table = frame.getTable()) {
        for (const std::vector<CFrame*>& row : table->getRowFrames()) {
            text += '[';
            for (const CFrame* cell : row) text += Outline(document, *cell);
            text += ']';
        }
    }
    if (const CFrameList* members = frame.getChildren())
        for (const CFrame& member : *members) text += '{' + Outline(document, member) + '}';
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        for (const CTextChar& cell : line->m_Chars) {
            if (cell.getKind() == CharKind::bookmark && word::FileMarks::isId(cell.code)) continue;
            const bool isStart = cell.getSubKind() & kFieldStart;
            if (IsLineBreakChar(cell))
                text += IsPageBreakChar(cell) ? "||" : "|";
            else if (IsFieldResultChar(cell))
                text += '#';
            else if (IsPlainTextCharacter(cell))
                text += Utf16ToUtf8(std::u16string(1, static_cast<char16_t>(cell.code)));
            else if (const CFrame* held = cell.getAnchoredFrame(&document))
                text += '{' + Outline(document, *held) + '}';
            else if (cell.getKind() == CharKind::note)
                text += '^' + std::to_string(cell.code);
            else
                text += cell.getKind() == CharKind::field ? (isStart ? '<' : '>') : (isStart ? '(' : ')');
        }
    }
    return text;
}

inline std::string Outline(CWpDocument& document) { return Outline(document, *findLastFrame(document)); }

inline CLine& Paragraph(CWpDocument& document, int32_t index) {
    return *findLastFrame(document)->getLineList()->getNth(index + 1);
}

inline const CParaAttr& FormatOf(CWpDocument& document, int32_t index) {
    return document.m_ParaAttrPool.get(Paragraph(document, index).m_nParaAttr);
}

// What is seen above and below each paragraph.
using Spaces = std::vector<std::pair<int32_t, int32_t>>;
inline Spaces SeenSpaces(CWpDocument& document) {
    Spaces seen;
    for (CLine* line = getFirstLine(document); line; line = line->getParaLastLine()->getNextLine()) {
        const CParaAttr format = getSeenFormat(document, *line);
        seen.emplace_back(format.spaceBefore, format.spaceAfter);
    }
    return seen;
}

// Those that hang in the body, in its order.
inline std::vector<CFrame*> BodyFrames(CWpDocument& document) {
    std::vector<CFrame*> frames;
    for (const CLine& line : *findLastFrame(document)->getLineList())
        for (const CTextChar& cell : line.m_Chars)
            if (CFrame* frame = cell.getAnchoredFrame(&document)) frames.push_back(frame);
    return frames;
}

}  // namespace kx
