/*
 * Recognises a mark of the file by its negative code together with the bookmark kind, and lets the
 * document's filter, if any, interpret it.
 */
#include "engine/xwp/model/document_filter.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

bool isFileMark(const CTextChar& cell) { return cell.code < 0 && cell.getKind() == CharKind::bookmark; }

MarkedText meaningOf(const CWpDocument& document, const CTextChar& cell) {
    const DocumentFilter* file = document.m_pDocFilter.get();
    return file && isFileMark(cell) ? file->meaningOf(cell.code) : MarkedText::other;
}

}  // namespace kx
