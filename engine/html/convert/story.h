// A text that is built from the tree of a page: the body, a table cell or a layer.
//
// A paragraph is started by its first visible content and has the format of that, so any number of
// consecutive paragraph breaks has the effect of one. Spaces at the start and the end of a line are dropped,
// unless that is the end of a copied piece of a page, and the margins of adjacent blocks collapse into one
// gap, unless there is the padding of a box between them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/field_list.h"

namespace kx {
class CTable;
}

namespace kx::html {

struct HtmlElement;

// The format in which content is written.
struct Pen {
    CCharAttr look;
    const CParaAttr& paragraph;
    std::shared_ptr<const CHyperlink> link;  // each paragraph that it covers gets a field for it
    const HtmlElement* box = nullptr;        // to which the border and background of the paragraph belong
    // Of what is written behind the text: legible without its background, and no link.
    uint32_t markColor = look.textColor;
    uint16_t markEffects = look.effects;

    Pen withoutLink() const { return {look, paragraph, nullptr, box, markColor, markEffects}; }
};

// The label before the first paragraph of a list item.
struct ItemLabel {
    static constexpr int32_t kWidth = 400;
    static constexpr int32_t kDefinitionWidth = 600;

    std::u16string text;
    CCharAttr look;        // that of the item, not of the text at its beginning
    int32_t bulletId = 0;  // 0 for plain text
    int32_t level = 0;
    int32_t number = 0;
    bool isFirst = false;
};

// Above or below a block.
struct Margin {
    int32_t size = 0;
    bool isStated = false;  // by the page; else it is the one that browsers give to such a block
};

class Story {
public:
    // Where gaps are kept: everywhere, only between two paragraphs, or nowhere. Stated margins are also kept
    // at the ends of a text in which gaps are only between paragraphs.
    enum class Gaps : uint8_t { kept, between, dropped };

    Story(CWpDocument& document, Gaps gaps, bool isPiece = false)
        : m_document(document), m_gaps(gaps), m_isPiece(isPiece) {}

    // ---- Within a paragraph
    void addText(std::u16string_view text, const Pen& pen);
    // How many characters of text the paragraph has so far.
    size_t column() const { return m_line ? m_column : 0; }
    // Only one within a line of the markup can be at the end of a copied piece.
    void addSpace(const Pen& pen, bool isInLine = true);
    // A space that the page does not have, to keep two things apart. There is none before punctuation.
    void keepApart(const Pen& pen);
    void addLineBreak(const Pen& pen);
    // Adds the frame to the document's.
    void addFrame(std::unique_ptr<CFrame> frame, const Pen& pen);
    void insertAnchorBookmark(const RefString& name);
    void beginComment(std::unique_ptr<CHyperlink> comment);
    // That which began last.
    void endComment();
    void setLabel(std::optional<ItemLabel> label) { m_label = std::move(label); }

    // ---- Between paragraphs
    // Ends the paragraph, if one has begun. The next one follows after at least this margin.
    void breakParagraph(Margin margin = {});
    // Padding above or below the content of a box, between two paragraphs.
    void addPadding(int32_t padding);
    // Ends the paragraph; the next one begins below what floats at these sides.
    void clearSides(uint8_t sides, const Pen& pen);
    // Ends the paragraph, even if it is empty.
    void endParagraph(const Pen& pen, uint8_t markSubKind = 0);
    // Between the last paragraph and the next one.
    void breakPage(const Pen& pen);
    // The same, unless a page begins there anyway.
    void beginPage(const Pen& pen);
    // An inline table is in a paragraph of its own.
    void addTable(std::unique_ptr<CFrame> table, const Pen& pen);

    // ---- Its lines
    int64_t characterCount() const { return m_characterCount; }
    // Moves the lines that will not be changed any more.
    void moveFinishedLinesTo(CLineList& lines);
    // Returns all remaining lines; a story that never had any gets an empty paragraph.
    std::unique_ptr<CLineList> finish(const Pen& pen);

private:
    struct Space {
        CCharAttr look;
        std::shared_ptr<const CHyperlink> link;
        bool isInPage = true;
        bool isInLine = false;
    };

    void beginContent(const Pen& pen);
    void beginParagraph(const Pen& pen);
    void applyLabel(const ItemLabel& label);
    void separateBoxes(const HtmlElement* box);
    int32_t spaceForBorder(const CLine& above) const;
    void applyGap();
    void setSpaceAfter(CLine& line, int32_t space, bool isAutomatic = false);
    void put(std::u16string_view text, CCharAttr look, uint8_t subKind = 0);
    void switchLink(const std::shared_ptr<const CHyperlink>& link);
    CTextChar anchor(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    void leaveCarriedFrames(const Pen& pen);
    void moveBookmarksInto(const CTable& table);
    void closeParagraph(uint8_t markSubKind);

    CWpDocument& m_document;
    const Gaps m_gaps;
    const bool m_isPiece;
    bool m_hasBlocks = false;  // so its first space is not between words
    std::unique_ptr<CLineList> m_lines = std::make_unique<CLineList>();
    int64_t m_characterCount = 0;

    uint8_t m_sidesInUse = 0;  // ClearedSides at which frames float

    // The paragraph that has begun.
    std::unique_ptr<CLine> m_line;
    size_t m_column = 0;
    CParaAttr m_paragraph;
    CCharAttr m_markLook;
    std::shared_ptr<const CHyperlink> m_link;
    CHyperlink* m_field = nullptr;          // of that link
    std::vector<const CField*> m_comments;  // that have begun

    // Pending until the next visible content.
    std::optional<Space> m_space;
    std::optional<ItemLabel> m_label;
    int32_t m_font = -1;  // of the last text
    bool m_hasSigns = false;
    CTextCharArray m_carried;  // bookmarks, and the anchors of floating frames
    int32_t m_margin = 0;
    int32_t m_statedMargin = 0;  // the largest of those among them
    int32_t m_padding = 0;       // with the margins before it

    const HtmlElement* m_box = nullptr;  // of the last paragraph
    bool m_isOtherShade = false;
};

}  // namespace kx::html
