// The text of a page, with functions for hit testing, selection and reflow.
//
// Characters are numbered by their index in the page text, where a space follows each word and a line feed
// each block. So a selection can be found again by a search.
#pragma once

#include <optional>
#include <string>

#include "engine/pdf4/items/page_drawer.h"
#include "engine/pdf4/text/reflow.h"
#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// The coordinate system of points and boxes: base units on the page, or pixels of its last reflow.
enum class TextSpace : uint8_t { page, reflow };

struct PdfTextRange {
    int32_t start = 0;
    int32_t end = 0;  // after the last character

    bool isEmpty() const { return end <= start; }
    friend bool operator==(const PdfTextRange&, const PdfTextRange&) = default;
};

// The highlighted part of one line.
struct LineRect {
    Box box;
    bool isVertical = false;
    PdfTextRange places;
};

std::vector<Box> BoxesOf(std::span<const LineRect> lines);

class PdfTextPage {
public:
    // Analyses the page, and shares its ownership. May yield.
    explicit PdfTextPage(std::shared_ptr<const RecordedPage> page);
    PdfTextPage(const PdfTextPage&) = delete;
    PdfTextPage& operator=(const PdfTextPage&) = delete;

    const std::u32string& getText() const { return m_text; }
    std::u32string_view textOf(PdfTextRange range) const;
    // For other documents: without the ends of lines that running text has only on this page, and with words
    // whole that were divided there.
    std::u32string copyOf(PdfTextRange range) const;
    PdfTextRange all() const { return {0, static_cast<int32_t>(m_text.size())}; }
    const std::vector<PdfTextBlock>& blocks() const { return m_content.blocks; }
    // Null for a space or line feed.
    const PdfTextChar* charAt(int32_t index) const { return m_places[index].character; }
    size_t memorySize() const;

    // ---- Selection (selection.cpp). A range is empty if there is no match.
    // The selection of a drag, in either direction: the characters whose centres it has passed.
    PdfTextRange rangeFromPoints(VxPoint from, VxPoint to, TextSpace space) const;
    // The nearest caret position.
    int32_t boundaryNear(VxPoint point, TextSpace space) const;
    // Without white space at its ends.
    PdfTextRange trimmed(PdfTextRange range) const;
    // The nearest word.
    PdfTextRange wordAt(VxPoint point, TextSpace space) const;
    // The first line of text under a rectangle of the page.
    PdfTextRange rangeInRect(const Box& rect) const;
    std::vector<LineRect> rectsForRange(PdfTextRange range, TextSpace space) const;
    // For the characters whose centres are in these rectangles of the page.
    std::vector<LineRect> selectRects(std::span<const Box> rects, TextSpace space) const;
    bool hitTest(VxPoint point, TextSpace space) const;
    // The first character below a point of the page.
    PdfTextRange positionBelow(VxPoint point) const;
    const PdfTextBlock* imageBlockAt(VxPoint point, TextSpace space) const;
    // The picture with the largest overlap with a rectangle of the page.
    const PdfTextBlock* imageInRect(const Box& rect) const;

    // ---- Reflow
    // Lays out the page again, unless the options are those of the last layout.
    const std::shared_ptr<const ReflowedPage>& reflow(const ReflowOptions& options);
    // Null before the first reflow. It points into this object.
    const std::shared_ptr<const ReflowedPage>& reflowed() const { return m_reflowed; }

private:
    struct Place {
        const PdfTextChar* character = nullptr;
        const PdfTextLine* line = nullptr;
    };

    void number(PdfTextLine& line);
    // Whether it is the hyphen or the space at which a reflow has joined a word.
    bool isJoint(int32_t index, TextSpace space) const;
    // Null for a character that is not shown there.
    const Box* boxAt(int32_t index, TextSpace space) const;
    template <typename Distance>
    int32_t nearest(PdfTextRange places, TextSpace space, Distance distance) const;
    // -1 on a page without text.
    int32_t characterNear(VxPoint point, TextSpace space) const;
    std::optional<int32_t> boundaryBeyondText(VxPoint point) const;
    template <typename IsSelected>
    std::vector<LineRect> rectsOf(PdfTextRange range, TextSpace space, IsSelected isSelected) const;

    std::shared_ptr<const RecordedPage> m_page;
    PageContent m_content;
    std::u32string m_text;
    std::vector<Place> m_places;  // for each character of the text
    std::shared_ptr<const ReflowedPage> m_reflowed;
};

}  // namespace kx::pdf
