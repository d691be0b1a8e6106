// A document made by hand: one page for each call of addPage, one column on it, and lines of text in that.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

class TextDocument : public CWpDocument {
public:
    TextDocument() { m_Pages.removeAllPages(); }

    CFrame& addPage() {
        CPage* page = m_Pages.append(std::make_unique<CPage>());
        return addColumn(*page);
    }
    CFrame& addColumn(CPage& page) {
        CFrame* frame = page.m_pColumns->append(std::make_unique<CFrame>(FrameType::body));
        frame->setId(newFrameId());
        frame->setPage(*this, &page, kAllParts);
        frame->createContent();
        return *frame;
    }

    // A line that ends with a line feed ends its paragraph.
    static CLine& addLine(CFrame& frame, std::u16string_view text) {
        CLineList& lines = *frame.getLineList();
        CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), 0);
        CLine& line = *lines.append(std::make_unique<CLine>(std::move(cells)));
        const CLine* previous = line.getPrevLine();
        line.m_bParaStart = !previous || previous->m_bParaEnd;
        line.m_bParaEnd = !text.empty() && text.back() == u'\n';
        return line;
    }

    // Hangs a new frame into the text, as a character of its own.
    CFrame& addAnchored(CLine& line, int32_t index, FrameType type = FrameType::rectangle) {
        auto frame = std::make_unique<CFrame>(type);
        frame->m_pPage = line.getPage();
        frame->setId(newFrameId());
        frame->m_nInlineMode = 1;
        CTextChar anchor = CTextChar::make(0, 0, CharKind::anchor, 0);
        CFrame* added = anchor.attachFrame(*this, std::move(frame));
        insertCharAt(*this, line, index, anchor, Undo::unrecorded);
        return *added;
    }

    CLine* firstLine() const {
        for (const auto& page : m_Pages) {
            if (CLine* line = page->getFirstLine()) return line;
        }
        return nullptr;
    }
    // The codes of all lines, as the text runs.
    std::u16string text() const {
        std::u16string all;
        for (const CLine* line = firstLine(); line; line = line->getNextLine()) {
            for (const CTextChar& cell : line->m_Chars) all += static_cast<char16_t>(cell.code);
        }
        return all;
    }
};

}  // namespace kx
