// What a text document's file says of a stretch of text and the model has no place for: a field that the text
// comes from, a formula, a tracked change. A save puts it back around the text, or in its place.
//
// In the text such a stretch has marks like those of a bookmark, which editing keeps in place. Their ids are
// negative, so no list of bookmarks knows them, and writers of other formats pass them over.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/office/word/form_field.h"
#include "engine/xwp/export/paragraphs.h"

namespace kx {
class CFrame;
class CStream;
class CWpDocument;
}  // namespace kx

namespace kx::word {

struct ChangeAuthor {
    std::u16string author;
    std::u16string date;  // as packages have it: "2020-02-03T04:05:06Z"
};

// Text that somebody has added or deleted while changes are tracked.
struct TrackedChange : ChangeAuthor {
    bool isDeletion = false;
    std::u16string hiddenText;  // that was deleted and is not shown
    // Of text that is shown as changed: its attributes, and those that it has without that.
    std::map<int32_t, int32_t> plainLooks;
};

// The text of one that may not end a line is a plain hyphen.
constexpr const char* kNoBreakHyphen = "<w:noBreakHyphen/>";

enum class FieldSign : char { begin = 0x13, separator = 0x14, end = 0x15 };

// What a paragraph was like that has joined the next one, as its end is deleted.
struct JoinedParagraph {
    int32_t paraAttr;
    int32_t styleId;
};

struct FileMark {
    enum class Kind : uint8_t {
        // `content` is the instruction that the text is the result of. Fields within it are there as in a
        // DOC file: between the characters of FieldSign.
        field,
        wrapper,     // `content` is the element around the text, which may be any now
        markup,      // `content` stands for the text, as long as that is still `text`
        sign,        // the same for an element of a run
        look,        // `content` tells what else the text looks like, and how before somebody changed that
        // Somebody has added or deleted the end of a paragraph here, or changed its format: `content`.
        paragraphEnd,
        block,  // `content` is an element around whole paragraphs and tables, or between two

        // ---- These lie in the first line of a cell
        rows,         // `content` is an element around rows, the last of which has the end mark
        cells,        // the same around cells of a row
        deletedRows,  // `content` was before the row; with an end mark, behind it
        tableChange,  // `content` tells of changes to the format of the table, the row or the cell, or of a
        rowChange,    // row or cell that somebody has added
        cellChange,
    };

    Kind kind;
    std::string content;
    std::string fieldBegin;  // of a form field: its first character, with all that it says of the form
    std::u16string text;
    uint32_t object = 0;    // of a DOC file: where the data of an embedded object are
    bool isSilent = false;  // a field that had no result
    // Of a field of a form, which is `markup` when it shows what was chosen.
    std::optional<FormField> form;
    // Of a `wrapper`, of `markup` that shows nothing, of the end of a paragraph, or of a row. From a DOC file
    // there is no `content` beside it.
    std::optional<TrackedChange> change;
    std::optional<ChangeAuthor> formatChange;  // of a `look`, or of the end of a paragraph
    std::optional<JoinedParagraph> joined;
};

// A drawing as its part of the file has it.
struct FileDrawing {
    std::string markup;
    std::string part;
};

// Those of one document, which its reader keeps (CWpDocument::m_pDocFilter).
class FileMarks {
public:
    virtual ~FileMarks() = default;

    // The embedded object that a mark of a DOC file names, as a compound file of its own. Null for none.
    virtual std::shared_ptr<CStream> openObject(const FileMark&) const { return nullptr; }

    // Null for a document whose reader has none.
    static const FileMarks* of(const CWpDocument& document);
    static bool isId(int32_t id) { return id < 0; }

    // Answers the id for its marks.
    int32_t add(FileMark mark);
    // Null for an id from elsewhere.
    FileMark* find(int32_t id);
    const FileMark* find(int32_t id) const { return const_cast<FileMarks*>(this)->find(id); }

    // A field ends behind these cells of its last paragraph.
    void noteFieldEnd(int32_t id, const CTextCharArray& cells);

    // For a frame of the text that is complete.
    void addDrawing(const CWpDocument& document, CFrame& frame, FileDrawing drawing);
    // Null for a frame that the user has changed, or written in, and for any other.
    const FileDrawing* findDrawing(const CWpDocument& document, CFrame& frame) const;

private:
    struct KeptDrawing {
        FileDrawing drawing;
        size_t content;  // what is in the frame, in short
    };

    std::deque<FileMark> m_marks;
    std::unordered_map<int32_t, KeptDrawing> m_drawings;  // by the ids of their frames
};

// Whether a paragraph holds more than such marks.
bool HasMoreThanFileMarks(const CTextCharArray& cells);

// ---- For writers, who meet the marks in the text

// Of the cells behind a start mark, those up to its end; all of them when that is not there.
std::span<const CTextChar> CellsOfFileMark(std::span<const CTextChar> cells, int32_t id);
// Whether the end comes in these cells, or in the paragraphs after theirs.
bool HasFileMarkEnd(std::span<const CTextChar> cells, std::span<const Paragraph> following, int32_t id);
// Whether a paragraph has more than such marks, the label of its list and its end. Readers take one without
// more that ends a section for nothing but the section's end.
bool HoldsText(std::span<const CTextChar> cells);
// Whether a field is to be written. One whose result the user has deleted must not bring it back.
bool IsFieldAlive(const FileMark& field, std::span<const CTextChar> result);

}  // namespace kx::word
