// Footnotes or endnotes. Their part is read when the text first refers to one, and the notes are numbered in
// the order of their references.
#pragma once

#include <memory>
#include <optional>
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

    // Returns the character that refers to a note. A missing one is empty. Of several references to one, each
    // gets a copy.
    CTextChar addNoteReference(int32_t id, const CCharAttr& look, bool hasOwnSign);

    // The text of a note to which deleted text refers that is not shown.
    std::unique_ptr<CLineList> readHiddenNote(int32_t id);

    void startElement(ElementEvent& event) override;

private:
    void parseNotesPart();
    void parsePart();
    std::unique_ptr<CLineList> takeNote(int32_t id);

    DocxModel& m_model;

    bool m_isRead = false;
    int32_t m_copies = 0;
    std::optional<int32_t> m_copied;                              // the only one that is being read
    std::unordered_map<int32_t, std::unique_ptr<Story>> m_notes;  // by the ids of the file
};

}  // namespace kx::docx
