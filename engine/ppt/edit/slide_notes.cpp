#include "engine/ppt/edit/slide_notes.h"

#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx::ppt {

namespace {

CFrame& NotesFrameOf(CWpDocument& document, CPage& slide) {
    constexpr int32_t kSide = 1440;
    if (CFrame* frame = slide.getPlaceholderFrame()) return *frame;
    auto frame = createBareFrame(document, FrameType::placeholder, {0, 0, kSide, kSide});
    frame->m_nPlaceholderType = static_cast<int32_t>(PlaceholderType::notesBody);
    frame->m_bVisible = false;
    frame->m_bExcludedFromPage = frame->m_bMayOverflow = true;
    frame->m_nEditFlags = kNewFrame;
    frame->setPage(&slide, kAllParts);
    initFrameText(document, *frame);
    return *slide.m_pPageFrames->append(std::move(frame));
}

// Returns the text that the notes had.
std::unique_ptr<CLineList> ExchangeText(CWpDocument& document, CFrame& notes,
                                        std::unique_ptr<CLineList> text) {
    std::unique_ptr<CLineList> former = notes.takeLineList();
    notes.setLineList(std::move(text));
    notes.setEdited(kTextEdited | kTextRestructured);
    SetDocModified(document);
    return former;
}

}  // namespace

std::u16string GetSlideNoteText(const CPage& slide) {
    const CFrame* frame = slide.getPlaceholderFrame();
    if (!frame) return {};
    std::u16string text;
    SeenCharacters seen(slide.getDocument());
    for (const CLine& line : *frame->getLineList()) {
        for (const CTextChar& cell : line.m_Chars) {
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell)) continue;
            if (IsLineEndChar(cell))
                text += u"\r\n";
            else
                text += seen.read(cell);
        }
    }
    if (text.ends_with(u"\r\n")) text.resize(text.size() - 2);
    return text;
}

void SetSlideNoteText(CWpDocument& document, CPage& slide, std::u16string_view text) {
    std::u16string next(text), now = GetSlideNoteText(slide);
    std::erase(next, u'\r');
    std::erase(now, u'\r');
    if (next == now) return;
    CFrame& frame = NotesFrameOf(document, slide);
    const CLine& first = *frame.getLineList()->getFirst();
    const int32_t attr = CTextChar::make(0, first.getFirstTextChar()->attrIndex, CharKind::text, 0).attrIndex;

    auto lines = std::make_unique<CLineList>();
    CLine* line = nullptr;
    for (const char16_t unit : next + u'\n') {
        if (!line) {
            line = lines->append(std::make_unique<CLine>());
            line->m_nParaAttr = first.m_nParaAttr;
            line->m_bParaStart = line->m_bParaEnd = true;
        }
        line->m_Chars.add({attr, unit});
        if (unit == kParagraphMark) line = nullptr;
    }

    std::unique_ptr<CLineList> former = ExchangeText(document, frame, std::move(lines));
    if (CUndoManager* history = GetHistory(document)) {
        history->addRecord(UndoType::objectText,
                           MakeSwapRecord([number = slide.m_nPageNumber,
                                           other = std::move(former)](CWpDocument& edited) mutable {
                               CPage* page = LoadSlideIntoPage(edited, number);
                               if (!page) return false;
                               other = ExchangeText(edited, NotesFrameOf(edited, *page), std::move(other));
                               if (edited.m_CmdEngine) edited.m_CmdEngine->gotoPage(number);
                               return true;
                           }));
    }
}

}  // namespace kx::ppt
