// Footnotes or endnotes. Their part is read when the text first refers to one, and the notes are numbered in
// the order of their references.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/common/element_handler.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/line.h"

namespace kx::docx {

class DocxModel;
class Story;

class DocxNotes : public ElementHandler {
public:
    DocxNotes(DocxModel& model, NoteKind kind);
    ~DocxNotes() override;

    // The character that refers to a note. One that the part lacks, or that was referred to before, is empty.
    CTextChar addNoteReference(int32_t id, CCharAttr look);
    // The mark with which a note's text begins; it gets its number with the reference.
    CTextChar ownMark(CCharAttr look) const;
    // The lines of the notes that were referred to, for the caller to take.
    CLineList& text() { return m_text; }

    void startElement(ElementEvent& event) override;

private:
    void readPart();
    std::unique_ptr<CLineList> takeNote(int32_t id);
    void giveNumber(CLineList& lines, int32_t number) const;
    bool isFootnote() const { return m_kind == NoteKind::footnote; }

    DocxModel& m_model;
    NoteKind m_kind;
    bool m_isRead = false;
    std::unordered_map<int32_t, std::unique_ptr<Story>> m_notes;  // by the ids of the file
    CLineList m_text;
};

}  // namespace kx::docx
