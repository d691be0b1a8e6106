// Documents that are read from a piece of HTML.
#pragma once

#include "engine/common/text/utf8.h"
#include "engine/html/filter.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

// To its end, and not laid out: each paragraph is one line. A column is given in twips.
inline std::unique_ptr<CWpDocument> ReadWebPage(std::unique_ptr<DocumentFilter> filter, int32_t column = 0) {
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, DocumentType::html);
    if (column > 0) fitLongPage(*document, column + 2 * kLongPageMargin);
    document->m_pDocFilter = std::move(filter);
    while (!document->m_pDocFilter->load(*document, 1)) {
    }
    return document;
}

inline std::unique_ptr<CWpDocument> ReadWebPage(const std::string& bytes, int32_t column = 0) {
    return ReadWebPage(OpenHtmlPage({.bytes = bytes}), column);
}

// A paragraph ends in "|", a line in "/". Cells and boxes are in brackets, and any other frame is "#".
inline std::u16string OutlineOf(const CWpDocument& document, const CFrame& frame) {
    std::u16string text;
    if (const CTable* table = frame.getTable()) {
        for (const CFrame* cell : table->getCellFrames()) text += u'[' + OutlineOf(document, *cell) + u']';
        return text;
    }
    for (const CLine& line : *frame.getLineList()) {
        for (const CTextChar& cell : line.m_Chars) {
            const CFrame* held = cell.getAnchoredFrame(&document);
            if (IsLineEndChar(cell)) text += cell.code == kLineBreak ? u'/' : u'|';
            if (!IsLineEndChar(cell) && IsPlainTextCharacter(cell)) text += static_cast<char16_t>(cell.code);
            if (!held) continue;
            text += held->getTable()      ? OutlineOf(document, *held)
                    : held->getLineList() ? u'[' + OutlineOf(document, *held) + u']'
                                          : u"#";
        }
    }
    return text;
}

inline std::string OutlineOf(CWpDocument& document) {
    return Utf16ToUtf8(OutlineOf(document, *findLastFrame(document)));
}

}  // namespace kx
