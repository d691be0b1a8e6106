// Data of a text document's file that belongs to a range of text and that the model does not support: a field
// whose result the text is, a formula, a tracked change. A save writes it again around the text, or instead
// of it.
//
// Such a range has marks in the text like those of a bookmark, which are preserved by editing. Their ids are
// negative, so they are in no list of bookmarks, and writers of other formats ignore them.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/office/word/form_field.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/document_filter.h"

namespace kx {
class CFrame;
class CHyperlink;
class CLineList;
class CStream;
class CWpDocument;
}  // namespace kx

namespace kx::word {

struct ChangeAuthor {
    std::u16string author;
    std::u16string date;  // in the form of DOCX files: "2020-02-03T04:05:06Z"
};

// A tracked insertion or deletion.
struct TrackedChange : ChangeAuthor {
    bool isDeletion = false;
    // Deleted text that is not shown. The codes of the marks in it are the places of its notes, and the ids
    // of its comments.
    CTextCharArray hiddenText;
    std::vector<std::shared_ptr<CLineList>> hiddenNotes;
    std::vector<std::shared_ptr<CHyperlink>> hiddenComments;

    void addNote(CWpDocument& document, CCharAttr look, NoteSubKind kind, std::unique_ptr<CLineList> text);
    // Null for an unknown one.
    const CHyperlink* findComment(std::optional<int32_t> id) const;
};

// A non-breaking hyphen, whose text in the model is an ordinary hyphen.
constexpr const char* kNoBreakHyphen = "<w:noBreakHyphen/>";

enum class FieldSign : char { begin = 0x13, separator = 0x14, end = 0x15 };

// The format of a paragraph that has been joined with the next one because its end is deleted or hidden.
struct JoinedParagraph {
    int32_t paraAttr;
    int32_t styleId;
    int32_t mark;      // the attribute of its end mark
    int32_t list = 0;  // CLine::m_nBulletId when the joined text has its label; else 0
    int32_t level = 0;
    int32_t hiddenList = 0;  // the same for a deleted item, which has neither label nor number here
    std::string part;        // of a DOCX file, where its element begins at this place
    size_t start = 0;
};

struct FileMark {
    enum class Kind : uint8_t {
        // `content` is the instruction whose result is the text. Nested fields in it are written as in a DOC
        // file: between the characters of FieldSign.
        field,
        wrapper,  // `content` is the element around the text, which may have been edited
        markup,   // `content` replaces the text, if that is still equal to `text`
        sign,     // the same, for an element inside a run
        look,     // `content` has further attributes of the text, and its tracked changes of formatting
        // A paragraph end that is hidden, or has a tracked insertion, deletion or change of formatting:
        // `content`.
        paragraphEnd,
        block,  // `content` is an element around whole paragraphs and tables, or between two

        // ---- These are in the first line of a cell
        rows,         // `content` is an element around rows, the last of which has the end mark
        cells,        // the same around cells of a row
        deletedRows,  // `content` was before the row; with an end mark, after it
        tableChange,  // `content` has the tracked changes of the format of the table, row or cell, or of an
        rowChange,    // inserted row or cell
        cellChange,
    };

    Kind kind;
    std::string content;
    std::string fieldBegin;  // of a field in a DOCX file: its first character, with the data in it
    std::vector<std::string> innerBegins;  // the same of each field in the instruction
    // Of a field whose code has more than text: paragraphs and tables with all of it, signs included. When
    // there are several, the text before the field has joined that behind its code: `joined`.
    std::string code;
    // Also the result of a date field or an equation, and the prompt in a `block` or cell.
    std::u16string text;
    std::vector<int32_t> looks;  // of a `markup` or `sign`: the attributes that the text had,
    int32_t styleId = 0;         // and the style of its paragraph; 0 when that does not matter
    std::string part;            // of a DOCX file, when `content` has its relationships
    uint32_t object = 0;         // of a DOC file: the position of an embedded object's data
    bool isSilent = false;       // a field without a result
    // For a form field, which has the kind `markup` when it shows a selected value.
    std::optional<FormField> form;
    // For a `wrapper`, invisible `markup`, the end of a paragraph, or a row. From a DOC file there is no
    // `content` with it.
    std::optional<TrackedChange> change;
    std::optional<ChangeAuthor> formatChange;  // of a `look`, or of the end of a paragraph
    std::optional<JoinedParagraph> joined;
    // The paragraph's end is deleted, but there was no text behind it that it could join.
    bool endsText = false;

    bool isDeletion() const { return change && change->isDeletion; }
};

// The original markup of a drawing. There is none for a frame that is no drawing in the file, but paragraphs
// or a table in front of the paragraph in which the frame is anchored: `start` is where the first of these
// begins.
struct FileDrawing {
    std::string markup;
    std::string part;
    size_t start = 0;  // where the part has it
    size_t end = 0;
    bool isCopy = false;  // of another one, which may be in the document, too
};

// A changed drawing whose original markup can be kept, except for these differences.
struct EditedDrawing {
    const FileDrawing* drawing = nullptr;
    bool isMoved = false;
    bool isResized = false;
    bool hasNewText = false;
    bool hasNewSide = false;  // it has gone behind the text, or in front of it
};

class DrawingLook;

// How a DOC file wants other programs to treat what people change in it.
struct ReviewSettings {
    bool hidesChanges = false;   // it is shown as if the tracked ones were accepted
    bool tracksChanges = false;  // new ones are tracked, too
    bool isForm = false;         // only its fields can be changed
};

// The marks of one document, owned by its reader (CWpDocument::m_pDocFilter).
class FileMarks {
public:
    virtual ~FileMarks() = default;

    // The embedded object of a mark from a DOC file, as a separate compound file. Null for none.
    virtual std::shared_ptr<CStream> openObject(const FileMark&) const { return nullptr; }
    virtual ReviewSettings reviewSettings() const { return {}; }

    // Null for a document whose reader has no marks.
    static const FileMarks* of(const CWpDocument& document);
    static bool isId(int32_t id) { return id < 0; }

    // Returns the id for the marks in the text.
    int32_t add(FileMark mark);
    // Null for an unknown id.
    FileMark* find(int32_t id);
    const FileMark* find(int32_t id) const { return const_cast<FileMarks*>(this)->find(id); }

    // For DocumentFilter::meaningOf. A form field, in which users write, is no result.
    MarkedText meaningOfMark(int32_t id) const;
    // For DocumentFilter::promptOf. A content control of a DOCX file tells that it shows one.
    std::u16string_view promptOfMark(int32_t id) const;

    // Records that a field ends after these cells of its last paragraph, and the result of one that renews
    // itself.
    void noteFieldEnd(int32_t id, const CTextCharArray& cells);

    // The frame must be complete, since later changes are detected.
    void addDrawing(const CWpDocument& document, CFrame& frame, FileDrawing drawing);
    // By their lasting ids. False for a frame without one.
    bool copyDrawing(int32_t frameId, int32_t copyId);
    // Whether its drawing in the file is that of another frame.
    bool isCopy(const CFrame& frame) const;
    // Whether it has been recorded without markup and with this start, even if it has been changed since.
    bool isInFrontOf(const CFrame& frame, size_t start) const;
    void noteTableShare(int32_t frameId, int32_t share) { m_tableShares[frameId] = share; }
    int32_t findTableShare(int32_t frameId) const {
        const auto share = m_tableShares.find(frameId);
        return share == m_tableShares.end() ? 0 : share->second;
    }
    // What is not shown stands between two blocks, and its mark is in the next paragraph: these are before a
    // table.
    void noteBeforeTable(int32_t frameId, int32_t id) { m_beforeTables[frameId].push_back(id); }
    std::vector<int32_t> findBeforeTable(int32_t frameId) const {
        const auto ids = m_beforeTables.find(frameId);
        return ids == m_beforeTables.end() ? std::vector<int32_t>() : ids->second;
    }

    // Null for a frame without one, and for a frame that has been changed since, or whose text has.
    const FileDrawing* findDrawing(const CWpDocument& document, CFrame& frame) const;
    // Returns how a frame differs from its drawing in the file. Nothing for an unchanged frame, and for one
    // whose look has changed too.
    std::optional<EditedDrawing> findEditedDrawing(const CWpDocument& document, CFrame& frame) const;

private:
    struct KeptDrawing {
        FileDrawing drawing;
        size_t content;  // a hash of the frame's content
        size_t linkAndPicture;
        size_t members;  // the same of the members of a group
        std::shared_ptr<const DrawingLook> look;
    };

    std::deque<FileMark> m_marks;
    std::unordered_map<int32_t, KeptDrawing> m_drawings;  // by the lasting ids of their frames
    std::unordered_map<int32_t, int32_t> m_tableShares;   // DocumentFilter::shareOfColumn
    std::unordered_map<int32_t, std::vector<int32_t>> m_beforeTables;
};

// Whether a paragraph has more than such marks.
bool HasMoreThanFileMarks(const CTextCharArray& cells);

// ---- For writers

// `cells` follow a start mark. Returns those up to its end mark, or all of them if there is none.
std::span<const CTextChar> CellsOfFileMark(std::span<const CTextChar> cells, int32_t id);
// Whether the end mark is in these cells, or in the following paragraphs.
bool HasFileMarkEnd(const CWpDocument& document, std::span<const CTextChar> cells,
                    std::span<const Paragraph> following, int32_t id);
// Whether a paragraph has more than marks, its list label and its end. Readers ignore an empty paragraph that
// only ends a section.
bool HoldsText(std::span<const CTextChar> cells);
// Whether a field is to be written, whose start mark is in front of these cells of its paragraph. A field
// whose result the user has deleted must not restore it, nor one bring today's date in place of another that
// was typed there.
bool IsFieldAlive(const FileMark& field, std::span<const CTextChar> rest, int32_t id);

}  // namespace kx::word
