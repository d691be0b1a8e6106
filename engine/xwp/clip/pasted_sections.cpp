#include "engine/xwp/clip/pasted_sections.h"

#include <utility>

#include "engine/xwp/clip/paste_plan.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

// Only files of word processors have them, and there only the text itself.
bool TakesSections(const CWpDocument& document, const CLine& place) {
    const DocumentType type = document.m_nTypeCode;
    return (type == DocumentType::docx || type == DocumentType::doc) && place.m_nNoteId == 0 &&
           place.getFrame()->m_nType == FrameType::body && place.getPage();
}

// The section around the place. A text that was not divided yet begins its first one, which has the header
// and footer that its pages have so far.
std::shared_ptr<CSectionBreak> SectionAround(CWpDocument& document, CLine& place) {
    if (const CLine* start = findSectionStart(&place)) return start->m_pSection;
    CLine& first = *getFirstLine(document);
    first.m_bSectionApplied = false;
    first.m_pSection = std::make_shared<CSectionBreak>(getSectionLike(*first.getPage()));
    first.m_pSection->furniture = copyFurniture(document, *first.getPage());
    return first.m_pSection;
}

// The layout will make a break of the mark before this line, which undo takes back.
void RecordMarkBefore(CWpDocument& document, const CLine& first) {
    CLine* before = first.getPrevLine();
    const int32_t end = before ? before->getCharCount() : 0;
    if (end > 0) recordCharFormats(document, {{before, end - 1}, {before, end}}, false);
}

void Begin(ParagraphHead& head, std::shared_ptr<CSectionBreak> section) {
    head.section = std::move(section);
    head.isSectionApplied = false;
}

}  // namespace

void settleSections(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted) {
    if (!TakesSections(document, plan.paragraph)) return;
    CLine& first = plan.paragraph;
    std::shared_ptr<CSectionBreak> around, own;
    const auto goOnWithOwn = [&](ParagraphHead& head, BreakKind kind) {
        if (own) return Begin(head, std::exchange(own, nullptr));
        std::shared_ptr<CSectionBreak> next = continueSection(*around);
        next->kind = kind;
        Begin(head, std::move(next));
    };

    const ClipSection* entered = nullptr;  // the one of the clip that the text is in
    for (const ClipSection& section : pasted.sections) {
        const bool isFirst = section.paragraph == 0;
        if ((isFirst && !plan.beginsParagraph) || (!section.format && !entered)) continue;
        if (!around) around = SectionAround(document, first);
        ParagraphHead& head = isFirst ? pasted.firstHead : pasted.text.heads[section.paragraph - 1];
        if (isFirst) {
            own = first.m_pSection;
            RecordMarkBefore(document, first);
        }
        section.format ? Begin(head, section.format) : goOnWithOwn(head, section.kind);
        entered = section.format ? &section : nullptr;
    }
    if (!entered) return;
    if (plan.lastMark != LastMark::ofClip) return goOnWithOwn(pasted.text.heads.back(), entered->kind);
    CLine* behind = getParagraphAfter(first);
    if (!behind || behind->m_nNoteId != 0 || behind->m_pSection) return;
    RecordMarkBefore(document, *behind);
    recordParagraphs(document, UndoType::paraFormat, *behind, *behind);
    ParagraphHead head(*behind);
    goOnWithOwn(head, entered->kind);
    head.applyTo(*behind);
    behind->m_bNeedsLayout = true;
}

}  // namespace kx
