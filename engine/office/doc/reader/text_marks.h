// The marks in the text whose positions are in the table stream: bookmarks, comments, and references to
// notes. Those in the main text are taken one after the other while it is read.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/office/doc/records/plex.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/list_labels.h"
#include "engine/office/word/note_marks.h"

namespace kx {
class CHyperlink;
}

namespace kx::doc {

class DocToXwpConverter;

class TextMarks {
public:
    // In the order in which marks at the same position are taken.
    enum class Kind : uint8_t { bookmarkEnd, commentEnd, bookmarkStart, commentStart, footnote, endnote };
    struct Mark {
        Cp cp;
        Kind kind;
        size_t index;             // of the bookmark, comment or note
        bool isEmpty = false;     // for a start: its end is at the same position
        bool hasOwnSign = false;  // for a note: the text has a custom mark instead of a number
    };

    // Throws DamagedData.
    explicit TextMarks(DocToXwpConverter& converter);

    // The position of the next mark; beyond all text when there is none.
    Cp nextPlace() const { return m_next < m_marks.size() ? m_marks[m_next].cp : UINT32_MAX; }
    Mark take() { return m_marks[m_next++]; }

    // ---- Bookmarks in headers, notes and text boxes. A header may be read for several sections.
    std::span<const Mark> findBeside(Cp cp) const;
    Cp nextBeside(Cp cp) const;  // behind this place; beyond all text when there is none

    CTextChar bookmarkMark(const Mark& mark);
    // A comment may overlap others, and goes on over paragraphs and cells up to its end.
    CTextChar startComment(const Mark& mark);
    CTextChar endComment(const Mark& mark);
    // The last one that has begun and not ended. Null for none.
    const CHyperlink* innermostComment() const {
        return m_openComments.empty() ? nullptr : m_openComments.back().second;
    }
    // Reads the note's text, and returns its reference mark. May yield.
    CTextChar handleNoteReference(const Mark& mark, const CCharAttr& look);
    // The same for a reference in text that is not shown.
    std::unique_ptr<CLineList> readHiddenNote(const Mark& mark);

    word::NoteTexts footnotes;
    word::NoteTexts endnotes;

private:
    void addRange(CpRange range, Kind start, Kind end, size_t index);
    void readBookmarks();
    void readComments();
    void readNoteReferences(Structure plex, Kind kind);
    CpRange textOfNote(const Mark& mark) const;
    std::unique_ptr<CLineList> readNote(const Mark& mark);

    DocToXwpConverter& m_converter;
    std::vector<Mark> m_marks;
    size_t m_next = 0;
    std::vector<Mark> m_beside;  // behind the main text
    std::vector<TableString> m_bookmarkNames;
    std::vector<int32_t> m_bookmarkIds;
    struct CommentOrigin {
        std::u16string author;
        std::u16string initials;
        std::u16string date;
    };
    std::vector<CommentOrigin> m_commentOrigins;
    std::vector<std::pair<size_t, const CHyperlink*>> m_openComments;  // with their indexes
    Plex m_atnTxtPlc;
    Plex m_ftnTxtPlc;
    Plex m_ednTxtPlc;
    std::array<word::ListCounters, 2> m_noteLists;  // the items in endnotes and in footnotes
};

}  // namespace kx::doc
