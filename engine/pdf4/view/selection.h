// The selection that the user makes by touch: text on one or more pages, or a picture.
#pragma once

#include "engine/api/protocol/pdf_selection.h"
#include "engine/pdf4/view/pdf_view.h"

namespace kx::pdf {

// What the next touch selects instead of scrolling. A long press selects a word in any mode. `centre` is like
// `text`, but shows a mark at the centre of the view until the next touch.
enum class SelectionMode : uint8_t { none, text, picture, centre };

class PdfSelection {
public:
    explicit PdfSelection(PdfView& view) : m_view(view) {}

    // Clears the selection.
    void startSelectionMode(SelectionMode mode);
    void clearSelection() { startSelectionMode(SelectionMode::none); }
    bool isEmpty() const { return m_parts.empty() && !m_picture; }
    bool isActive() const { return !isEmpty() || m_mode != SelectionMode::none; }

    // ---- Touches, in pixels of the screen. They may record the page, and so yield. Selects the word under a
    // long press; it follows the finger until it is lifted.
    void startSelectionAt(VxPoint point);
    // Returns true if the selection handles the touch, which is on one of its handles or in a selection mode.
    // The moves and the release must then be passed, too.
    bool touchDown(VxPoint point);
    bool isDragging() const { return m_drag != Drag::none; }
    void touchMove(VxPoint point);
    void touchUp();
    // While the finger holds an end at the edge of the view, more comes into it with each step.
    bool canScrollAtEdge() const { return edgeStep() != VxPoint(); }
    void scrollAtEdge();

    std::string selectedText() const;
    // In screen coordinates and reading order; for a picture its box.
    std::vector<LineRect> selectionRects() const;
    bool isPicture() const { return m_picture.has_value(); }
    // In screen coordinates.
    std::optional<VxPoint> centreMark() const;

    // ---- In page coordinates, independent of the view
    PdfTextSelection textSelection() const;
    std::optional<PdfPictureSelection> pictureSelection() const;

private:
    enum class Drag : uint8_t { none, word, range, picture };
    struct Part {
        int32_t page = 0;
        PdfTextRange range;
        std::shared_ptr<PdfTextPage> text;
    };
    struct Picture {
        int32_t page = 0;
        const PdfTextBlock* block = nullptr;
        std::shared_ptr<PdfTextPage> text;  // owns the block
    };

    bool takeHandle(VxPoint point);
    VxPoint edgeStep() const;
    void selectUpTo(const PagePoint& finger);
    std::optional<Picture> pictureAt(VxPoint point);

    PdfView& m_view;
    SelectionMode m_mode = SelectionMode::none;
    Drag m_drag = Drag::none;
    int32_t m_anchorPage = 0;  // the end that stays fixed while the other is dragged
    int32_t m_anchorIndex = 0;
    VxPoint m_finger;
    VxPoint m_grip;  // from the finger to the end that is dragged
    PagePoint m_centre;
    std::vector<Part> m_parts;
    std::optional<Picture> m_picture;
};

}  // namespace kx::pdf
