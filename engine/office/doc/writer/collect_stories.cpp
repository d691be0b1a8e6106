#include "engine/office/doc/writer/collect_stories.h"

#include <algorithm>

#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/doc/writer/sections.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/office/word/file_marks.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"

namespace kx::doc {

namespace {

Dop::NoteNumbers NumbersOf(const CNoteSettings& settings) {
    constexpr int32_t kHighestStart = 0x3FFF;
    return {NfcOf(static_cast<NumberFormat>(settings.numberFormat)),
            static_cast<uint16_t>(std::clamp(settings.startNumber, 1, kHighestStart)),
            settings.restart ? rncRstPage : rncCont};
}

// Comments in headers and footers are moved to the first paragraph of the main text.
void displaceHeaderComments(DocWriterState& state) {
    const CFieldList& fields = *state.document.m_FieldList;
    std::set<const CFrame*> seen;
    const auto collect = [&](CFrame* text) {
        if (!seen.insert(text).second) return;
        for (const Paragraph& paragraph : CollectParagraphs(text->getFirstLine()))
            for (const CTextChar& cell : paragraph.getChars(state.document)) {
                const bool isStart = cell.getKind() == CharKind::field && (cell.getSubKind() & kFieldStart);
                const auto* comment =
                    isStart ? dynamic_cast<const CHyperlink*>(fields.findById(cell.code)) : nullptr;
                if (comment && comment->m_nLinkType == LinkType::memo)
                    state.displacedComments.push_back(comment);
            }
    };
    for (const ExportSection& section : state.text.sections) {
        const SectionFurniture& furniture = *section.format.furniture;
        for (const HeaderFooterSet* set : {&furniture.headers, &furniture.footers})
            for (CFrame* frame : {set->normal.get(), set->first.get(), set->even.get()}) {
                if (!frame) continue;
                collect(frame);
                for (CFrame* held : frame->getHeldFrames(state.document)) collect(held);
            }
    }
}

void findFieldEnds(DocWriterState& state, std::span<const Paragraph> paragraphs) {
    for (const Paragraph& paragraph : paragraphs)
        for (const CTextChar& cell : paragraph.getChars(state.document)) {
            if (cell.getKind() == CharKind::field && (cell.getSubKind() & kFieldEnd))
                state.fieldEnds.insert(cell.code);
            const CFrame* frame = cell.getAnchoredFrame(&state.document);
            if (!frame || !frame->getTable()) continue;
            for (const CFrame* inner : frame->getTable()->getCellFrames())
                findFieldEnds(state, CollectParagraphs(inner->getFirstLine()));
        }
}

void FindFileFieldEnds(DocWriterState& state) {
    for (size_t section = 0; section < state.text.sections.size(); ++section) {
        bool isBehindText = false;
        for (const Paragraph& paragraph : state.text.sections[section].paragraphs)
            for (const CTextChar& cell : paragraph.getChars(state.document)) {
                const bool isMark = cell.getKind() == CharKind::bookmark;
                isBehindText |= !isMark && !IsListLabelChar(cell);
                if (isMark && word::FileMarks::isId(cell.code) && (cell.getSubKind() & kBookmarkEnd))
                    state.fileFieldEnds[cell.code] = {section, isBehindText};
            }
    }
}

void writeAnnotationStory(DocWriterState& state) {
    PartText& text = state[TextPart::comments];
    for (const MarkedRange& comment : state.comments) {
        state.commentTexts.add(text.end());
        text.appendSpecial(chComment, {});
        for (char16_t code : comment.text) {
            if (code == u'\n')
                text.endParagraph(chParagraph, {}, {});
            else if (code >= u' ' || code == chTab)
                text.append({&code, 1}, {});
        }
        text.appendGuard();
    }
}

}  // namespace

void collectStories(DocWriterState& state) {
    CWpDocument& document = state.document;
    state.dop.footnotes = NumbersOf(document.m_FootnoteSettings);
    state.dop.endnotes = NumbersOf(document.m_EndnoteSettings);
    if (const int16_t tab = ShortLength(document.m_ParaAttrPool.m_Default.defaultTab); tab > 0)
        state.dop.dxaTab = tab;
    CFrame* background = FindBackgroundFrame(state.document, state.text.sections.front().format);
    state.drawings.setBackground(background);
    state.dop.fDispBkSpSaved = background || document.m_nBackgroundColor >= 0;
    displaceHeaderComments(state);
    for (const ExportSection& section : state.text.sections) findFieldEnds(state, section.paragraphs);
    FindFileFieldEnds(state);
    StoryWriter body(state, TextPart::main);
    for (const ExportSection& section : state.text.sections) {
        state.sections.push_back({state[TextPart::main].end(), buildSectionSep(document, section.format)});
        const bool isLast = &section == &state.text.sections.back();
        body.write(section.paragraphs,
                   isLast ? StoryWriter::Ending::paragraph : StoryWriter::Ending::section);
    }
    writeHeaderStories(state);
    writeAnnotationStory(state);
}

}  // namespace kx::doc
