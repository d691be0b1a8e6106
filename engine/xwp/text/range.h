// A run of text between two places, across lines and linked frames. Find, fields and styles work with it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/xwp/model/location.h"

namespace kx {

class CCaret;
class CFrame;
class CLine;
class CWpDocument;

class CRange {
public:
    enum class State : uint8_t { invalid = 0, empty = 1, filled = 2 };

    CRange() = default;
    explicit CRange(const CLocation& place) : start(place), end(place) {}
    CRange(const CLocation& from, const CLocation& to) : start(from), end(to) {}
    void clear() { *this = {}; }

    CLocation start;
    CLocation end;  // behind the last character

    bool isValid() const { return start.isValid() && end.isValid(); }
    State getState() const;

    // The characters from..to-1 of each line; a valid range has one line at least. None when the end does not
    // follow the start in the same text.
    struct LinePart {
        CLine* line = nullptr;
        int32_t from = 0;
        int32_t to = 0;
    };
    std::vector<LinePart> getLineParts() const;

    // ---- Set the range to something. Each returns false, and leaves the range unchanged, when there is
    // none.

    // The selection, or the place of the caret.
    bool setFromCaret(const CCaret* caret);
    // Where the document's text begins.
    bool collapseToCurrentPosition(CWpDocument& document);
    // Without a frame, that of the start.
    bool setToFrameText(CFrame* frame = nullptr);
    // Up to before the last paragraph's mark.
    bool expandToParagraphs();
    // The text of the innermost field around it, with or without the field's marks.
    bool selectEnclosingField(bool withMarks);
    // Drops the marks and list labels at both ends. False for a range without any text.
    bool trimToText();

    // ---- Its text

    // How many characters it has, and how many with the marks among them.
    int64_t countChars() const;
    int64_t countCells() const;
    // As it is seen (seen_characters.h). Each mark gives the replacement, or nothing.
    std::u16string getText(char16_t markReplacement = 0, bool keepLabels = false) const;

    // ---- Changes. They only mark the lines as dirty. False when nothing may be changed here.

    // Replaces the text, which is deleted through the caret. The new text gets the attributes of the text
    // before it, but this kind.
    bool insertText(std::u16string_view text, CharKind kind = CharKind::text, uint8_t subKind = 0);
    // Overwrites the text, but keeps marks and the ends of paragraphs. Each new character gets the attributes
    // of the one that it replaces, further ones those of the first. The range then covers the new text and
    // what was kept. Letters that replace signs of a symbol font get a text font.
    bool replaceText(std::u16string_view text, Undo undo);
    bool deleteText();
    // Of all its lines.
    void setParagraphStyleId(int32_t styleId) const;

    // ---- In the view of a document that is open in the editor. False without a caret.

    bool select() const;
    bool selectAndReflow();
    void invalidate() const;
};

}  // namespace kx
