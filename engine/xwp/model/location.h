// A place in the text: between two characters of a line. The caret, selections, ranges and find work with it.
//
// The end of a line and the start of the next line of the same text are one place. A location points at its
// line and is invalid once that is destroyed; for a place that survives a new layout see doc_position.h.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/model/text_char.h"

namespace kx {

class CCaret;
class CFrame;
class CLine;
class CWpDocument;

// How far a move went.
enum class Moved : uint8_t {
    no = 0,
    inLine = 1,
    toLine = 2,       // another line of the paragraph
    toParagraph = 3,  // another paragraph
    toObject = 4,     // into or out of a text box or table cell, or to another frame of the page
    toPage = 5,
    found = 6,  // stepToChar alone: at the character looked for
};

enum class Side : uint8_t { before = 1, after = 2 };

// What a move goes through: the text of one frame, or text boxes and tables as well.
enum class Through : uint8_t { text, objects };

// Whether the undo history gets a record of an edit.
enum class Undo : uint8_t { unrecorded, recorded };

// What findForward looks for. Without a kind, a sub-kind or a code, any will do.
struct CharPattern {
    std::optional<CharKind> kind;
    std::optional<uint8_t> subKind;
    std::optional<int32_t> code;
    bool invert = false;  // stop at the first character that is not such
};

class CLocation {
public:
    CLocation() = default;
    CLocation(CLine* line, int32_t index, int32_t logicalIndex = -1) { set(line, index, logicalIndex); }
    void clear() { *this = {}; }
    // Without a line the indexes stay unset. True with a line.
    bool set(CLine* line, int32_t index, int32_t logicalIndex = -1);
    // Takes line and index alone.
    void assign(const CLocation& other) { line = other.line, index = other.index; }

    CLine* line = nullptr;
    int32_t index = 0;  // characters of the line before it
    // Where right-to-left text is typed and deleted when the caret is seen at `index`; -1 for the same place.
    int32_t logicalIndex = -1;
    int32_t getLogicalIndex() const { return logicalIndex >= 0 ? logicalIndex : index; }

    bool isValid() const;
    bool isSamePosition(const CLocation& other) const;
    CWpDocument* getDocument() const;
    CTextChar* getChar() const;  // the one after it within the line
    // The one beside it, across lines.
    CTextChar* getCharAround(Side side) const;

    // ---- Moves (location_moves.cpp). One that fails leaves the location where it was.

    // One character. Through objects, it moves into text boxes and tables and out of them again.
    Moved moveBack(Through through = Through::text);
    Moved moveForward(Through through = Through::text);

    bool moveToParaStart();
    bool moveToParaEnd();  // before the paragraph mark
    void moveToLineEnd();  // before the mark that ends the whole text
    // Without a frame, in the location's own.
    bool moveToFrameStart(CFrame* frame = nullptr);
    bool moveToFrameEnd(CFrame* frame = nullptr);
    // To the anchor of a frame.
    bool moveToFrameOf(CFrame& frame);
    bool jumpDocStart(CWpDocument& document);
    bool jumpDocEnd(CWpDocument& document);

    // Over the characters with this attribute, up to the end of the paragraph or a line break.
    bool skipSameAttrBack(const CTextChar& model);
    bool skipSameAttrForward(const CTextChar& model);

    // Moves to just before the first match. False at the end of the text.
    bool findForward(const CharPattern& pattern);
    // Goes on to the next character with this code, or to a place where the caller must look more closely:
    // before an object, a combining mark, the next line. With ignoreCase, A-Z match a-z.
    Moved stepToChar(int32_t code, bool ignoreCase);

    // From a field's start mark to before its end mark, or past it; the nested ones are passed over.
    bool skipFieldForward(bool stepOver);
    bool skipFieldBackward(bool stepOver);
    // The id of the field beside it: -1 when there is none, 0 for an invalid location.
    int32_t getFieldNeighbourCode(Side side) const;
    // The start mark of the nearest memo but the active one. The location goes past it.
    CTextChar* findFieldStartBack();
    CTextChar* findFieldStartForward();

    void moveCaretTo(CCaret& caret) const;

    // ---- Edits. The location does not move. New text gets the attributes of the character before it.
    bool insertText(const char16_t* units, int32_t count, Undo undo);
    bool deleteChar(Undo undo);
};

}  // namespace kx
