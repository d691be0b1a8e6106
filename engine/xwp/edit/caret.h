// The caret and the text selection of a document, and the attributes of typed text.
//
// Both ends are logical places, also in right-to-left text; for their visual positions see
// selection_geometry.h. They are tracked, so they stay with their characters while text is edited and laid
// out. Keys move them in caret_keys.h, selections are made in selecting.h, and typing.h changes the text at
// them.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;
struct CParaAttr;

enum class CaretMode : uint8_t {
    none = 0,
    caret = 1,
    selection = 2,
    keep = 255,  // as an argument
};

// The effect of the navigation keys.
enum class CaretKeyMode : uint8_t { plain = 0, extend = 1, leaveCells = 2, cellOperation = 3, table = 4 };

class CCaret {
public:
    explicit CCaret(CWpDocument& document);
    CCaret(const CCaret&) = delete;
    CCaret& operator=(const CCaret&) = delete;

    CWpDocument& getDocument() const { return m_document; }

    // ---- Where it is
    CaretMode getMode() const;  // none once its line is gone
    // Without a caret the place is kept, for `restore`.
    void setMode(CaretMode mode);
    bool isInText() const { return getMode() == CaretMode::caret || getMode() == CaretMode::selection; }
    bool hasSelection() const;  // of one character at least
    // The caret, or the moving end of a selection, which may come before the anchor.
    const CLocation& getLocation() const { return m_place; }
    CLocation getSelectionAnchor() const;  // invalid without a selection
    // The selection in the order of the text, or the place of the caret. Invalid unless isInText.
    CRange getRange() const;
    bool isSelectionForward() const;
    // Null without a caret.
    CLine* getLine() const;
    CFrame* getFrame() const;
    CPage* getPage() const;
    const CParaAttr* getParaAttr() const;  // of the paragraph where the selection starts
    // Not between two parts of a divided table.
    bool isEditablePosition() const;
    int32_t getFieldIdAtCaret() const;  // of the innermost field around it, 0 for none

    // ---- Placing it. A selection that ends is repainted; an invalid place resets the caret.
    void reset();
    // Also clears the selection of cells. With `takeAttr`, typed text gets the attributes of the text there.
    void moveToLocation(const CLocation& location, CaretMode mode = CaretMode::caret, bool takeAttr = true);
    void moveTo(CLine* line, int32_t index, CaretMode mode = CaretMode::caret) {
        moveToLocation({line, index}, mode);
    }
    void moveToFrameStart(CFrame* frame);
    // Sets a caret if both are the same place.
    void select(const CLocation& anchor, const CLocation& end);
    void select(const CRange& range) { select(range.start, range.end); }
    // Of everything. Only such a selection includes what floats beside the last paragraph, whose mark cannot
    // be selected.
    void selectWholeText(const CRange& text);
    bool hasWholeText() const { return hasSelection() && m_bWholeText; }
    void setSelectionAnchor(const CLocation& location);
    // Swaps the ends if necessary, so that the first one is the anchor.
    void normalizeSelection();
    // Puts the caret at its last place if this is on the current page, else with forceCaret at the start of
    // that page.
    void restore(bool forceCaret);
    // Replaces a selection by a caret, or creates a caret.
    void activate();

    // ---- Showing it. A rotated text box is upright from `show` until the caret leaves it.
    void show();
    void hide();
    std::optional<int32_t> angleOfUprightBox(int32_t frameId) const;  // nothing for any other
    bool isShown() const { return m_bShown && getMode() == CaretMode::caret; }
    void invalidateSelection() const;

    // ---- The attributes of typed text
    CCharAttr m_TypingAttr;
    int32_t internTypingAttr() const;  // its index in the document's pool
    void updateTypingAttr();           // from the text at the caret
    void takeLookOf(const CTextChar& cell);
    // The characters before the caret that the input method may still replace.
    int32_t m_nCompositionLength = 0;
    int32_t m_nTakenUpLength = 0;           // of these at their start, what was there before it began
    int32_t m_nMarksBehindComposition = 0;  // as the end of the link that it is in; also what is struck out
    uint64_t m_nEditBeforeComposition = 0;  // by its number in the history
    CRange getComposition() const;          // invalid without one, or without a caret
    // Up to this many characters in front of the caret, also of earlier paragraphs. The marks and the labels
    // of lists among them do not count.
    CRange getTextBefore(int32_t count) const;
    void endComposition();  // keeps its text; the caret goes behind the marks that follow

    CaretKeyMode m_nKeyMode = CaretKeyMode::plain;
    // The x within its frame that Up and Down keep, twips; -1 for none. Every other move forgets it.
    int32_t m_nKeptX = -1;

private:
    void turnUpright();
    void restoreRotation();

    CWpDocument& m_document;
    TrackedPlace m_place;
    TrackedPlace m_anchor;
    CaretMode m_mode = CaretMode::none;
    bool m_bWholeText = false;
    bool m_bShown = false;
    int32_t m_nUprightFrameId = 0;
    int32_t m_nSavedRotation = 0;
};

}  // namespace kx
