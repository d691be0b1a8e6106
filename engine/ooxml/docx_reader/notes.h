// Footnotes or endnotes. Their part is read when the text first refers to one, and the notes are numbered in
// the order of their references.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/common/xml/element_handler.h"
#include "engine/office/word/note_marks.h"

namespace kx::docx {

class DocxModel;
class Story;

class DocxNotes : public ElementHandler, public word::NoteTexts {
public:
    DocxNotes(DocxModel& model, NoteKind kind);
    ~DocxNotes() override;

    // Returns the character that refers to a note. A note that is missing, or already has a reference, is
    // empty.
    CTextChar addNoteReference(int32_t id, const CCharAttr& look, bool hasOwnSign);

    void startElement(ElementEvent& event) override;

private:
    void parseNotesPart();
    std::unique_ptr<CLineList> takeNote(int32_t id);

    DocxModel& m_model;

    bool m_isRead = false;
    std::unordered_map<int32_t, std::unique_ptr<Story>> m_notes;  // by the ids of the file
};

}  // namespace kx::docx
