// Edits of the frames of an open presentation, for the tests of saving it.
#pragma once

#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"

namespace kx::ppt {

// In the cells of a paragraph that fits into a line, its bullet included.
inline void SelectText(CFrame& frame, size_t paragraph, int32_t from, int32_t to) {
    CWpDocument& document = *frame.getOwnerDocument();
    finishEdit(document);
    document.m_ObjectSelection.clear();
    CLine* line = CollectParagraphs(frame.getLineList()->getFirst()).at(paragraph).firstLine;
    from == to ? document.m_Caret->moveTo(line, from) : document.m_Caret->select({line, from}, {line, to});
}

inline void TypeInto(CFrame& frame, size_t paragraph, int32_t at, std::u16string_view text) {
    SelectText(frame, paragraph, at, at);
    insertText(*frame.getOwnerDocument(), text);
}

inline CWpDocument& Select(CFrame& frame) {
    CWpDocument& document = *frame.getOwnerDocument();
    finishEdit(document);
    document.m_ObjectSelection.clear();
    selectFrame(document, frame);
    return document;
}

inline void MoveBy(CFrame& frame, VxPoint offset) {
    moveSelectedFrames(Select(frame), *frame.m_pPage, offset);
}

// Without an editor: every frame of the slide is moved and has a letter more, and the last is deleted.
inline void SpoilSlide(CWpDocument& document, int32_t slide) {
    CPage& page = *LoadSlideIntoPage(document, slide);
    std::vector<CFrame*> frames = FramesOfPage(document, page);
    if (frames.size() > 2) document.m_Frames.remove(*frames.back()), frames.pop_back();
    for (CFrame* frame : frames) frame->moveTo(VxRect(frame->m_rcFrame).offsetBy(20, 40));
    for (size_t i = 0, count = frames.size(); i < count; ++i)
        for (CFrame* held : frames[i]->getHeldFrames(document)) frames.push_back(held);
    if (CFrame* notes = page.getPlaceholderFrame()) frames.push_back(notes);
    for (CFrame* frame : frames) {
        if (CLine* line = frame->getLineList() ? frame->getLineList()->getFirst() : nullptr)
            line->m_Chars.insertAt(line->getCharCount() / 2, {0, 'x'});
    }
    page.m_bChanged = document.m_bModified = true;
}

}  // namespace kx::ppt
