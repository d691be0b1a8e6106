#include "engine/viewer/text_document/page_text.h"

#include <algorithm>
#include <limits>
#include <unordered_map>
#include <unordered_set>

#include "engine/common/numbers.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/scripts.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/viewer/text_document/linked_place.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {
namespace {

// The font of the text in the reflow view.
MemoFontRecord LookOf(const CWpDocument& document, const CCharAttr& attr, int32_t code) {
    const bool isFar = UsesEastAsianFont(code);
    const FontRecord* face = document.m_FontTable->getFont(isFar ? attr.fontIdFar : attr.fontIdLatin);
    const auto has = [&](uint16_t effect) { return (SeenEffects(attr) & effect) != 0; };
    return {.m_FaceName = face ? std::u16string(face->faceName.view()) : std::u16string(),
            .m_nSize = static_cast<int16_t>(isFar ? attr.size : attr.size2),
            .m_bBold = has(kBold),
            .m_bItalic = has(kItalic),
            .m_bUnderline = has(kUnderline),
            .m_bStrikeout = has(kStrikeThrough),
            .m_nColor = RgbOf(SeenColor(attr)),
            .m_nScript = static_cast<uint8_t>(has(kSuperscript) ? 1
                                              : has(kSubscript) ? 2
                                                                : 0)};
}

size_t LengthOfRun(const CLine& line, int32_t first) {
    int32_t end = first + 1;
    while (end < line.getCharCount() && line.getChar(end)->attrIndex == line.getChar(first)->attrIndex) ++end;
    return static_cast<size_t>(end - first);
}

// With that of the tables and text boxes within the frame.
bool HasLongText(const CWpDocument& document, const CFrame& frame) {
    constexpr size_t kLongText = 400;
    size_t length = frame.getPlainText().size();
    for (const CFrame* held : frame.getHeldFrames(document)) length += held->getPlainText().size();
    return length > kLongText;
}

// Whether a table or group only makes sense as it stands. Those that arrange a page are read part by part.
bool IsReadAsWhole(const CWpDocument& document, const CFrame& frame) {
    const auto isLong = [&](const CFrame* part) { return HasLongText(document, *part); };
    if (const CTable* table = frame.getTable()) {
        int32_t rows = 0, columns = 0;
        return table->getDimensions(rows, columns) && columns > 1 &&
               std::ranges::none_of(table->getCellFrames(), isLong);
    }
    return std::ranges::none_of(frame.getHeldFrames(document), isLong);
}

// The table of a cell, or the outermost group of a member; null for other frames.
const CFrame* FindHolder(const CFrame& frame) {
    if (const CTable* table = frame.m_pCell ? frame.m_pCell->getTable() : nullptr) return &table->getFrame();
    const CFrame* holder = nullptr;
    for (const CFrameList* list = frame.getOwnerList(); list && list->getGroup();
         list = holder->getOwnerList())
        holder = list->getGroup();
    return holder;
}

bool HasText(const CWpDocument& document, const CFrame& group) {
    return std::ranges::any_of(group.getHeldFrames(document),
                               [](const CFrame* held) { return held->getTextBody() != nullptr; });
}

// How far the lines of a table, which lie on the edges of its cells, reach beyond it.
int32_t LineReachOf(const CTable& table) {
    int32_t reach = 30;  // a thin line has a pixel of its own
    for (const CFrame* cell : table.getCellFrames()) {
        const CCellBorders& lines = cell->m_pCell->getBorders();
        reach = std::max({reach, lines.left.width / 2, lines.top.width / 2, lines.right.width / 2,
                          lines.bottom.width / 2});
    }
    return reach;
}

struct LooseObject {
    VxRect place;
    CFrame* frame;  // null for strokes of the pen
};

// What no text holds, from top to bottom. Strokes that are near each other are one drawing.
std::vector<LooseObject> FindLooseObjects(CWpDocument& document, const CPage& page) {
    constexpr int32_t kNear = 300;
    std::vector<LooseObject> loose, strokes;
    for (CFrame& frame : page.getDocFrameList(document)) {
        if (frame.m_pPage != &page) continue;
        if (frame.m_nType == FrameType::polygon)
            strokes.push_back({frame.m_rcFrame, nullptr});
        else if (!frame.m_pAnchorLine)
            loose.push_back({frame.m_rcFrame, &frame});
    }
    const auto topOf = [](const LooseObject& object) { return object.place.top; };
    std::ranges::sort(strokes, {}, topOf);
    const size_t others = loose.size();
    for (const LooseObject& stroke : strokes) {
        if (loose.size() > others && stroke.place.top < loose.back().place.bottom + kNear)
            loose.back().place.unite(stroke.place);
        else
            loose.push_back(stroke);
    }
    std::ranges::stable_sort(loose, {}, topOf);
    return loose;
}

bool IsBlank(const MemoPage& page) {
    return std::ranges::all_of(page.m_Items, [](const auto& item) {
        const auto* text = item->template as<MemoTextBlock>();
        return text && text->getText().find_first_not_of(u' ') == std::u16string::npos;
    });
}

// A paragraph becomes one block, so that a search finds text across line ends.
class PageText {
public:
    PageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown)
        : m_document(document), m_pages(pages), m_shown(shown), m_loose(FindLooseObjects(document, page)) {}

    void add(const CLine& line) {
        if (m_paragraphEnded || line.getFrame() != m_frame) {
            m_block = nullptr;
            m_frame = line.getFrame();
            m_link = -1;
            enterFrame();
            if (m_inWhole.empty()) addLoosePictures(m_frame->m_rcFrame.top + line.getTop());
        }
        m_part = nullptr;
        for (int32_t i = 0; i < line.getCharCount(); ++i) addCharacter(line, i);
        if (m_part) m_lastText = &line;
        m_paragraphEnded = line.m_bParaEnd;
    }

    void finish(const CPage& page) {
        endWhole();
        addLoosePictures(std::numeric_limits<int32_t>::max());
        // What was only drawn.
        if (IsBlank(m_shown)) addPagePart({0, 0, page.m_Size.width, page.m_Size.height});
        addLinkedFrames(page);
    }

private:
    static MemoRect ToMemoRect(const VxRect& place) {
        return {place.left, place.top, place.right - place.left, place.bottom - place.top};
    }
    static MemoRect RectOf(const CFrame& frame) { return ToMemoRect(frame.m_rcFrame); }
    // With all that it holds, and its lines.
    MemoRect placeOf(const CFrame& holder) const {
        VxRect place;
        holder.getBoundsWithText(place, BoundsMode::drawn);
        for (const CFrame* frame : holder.getHeldFrames(m_document)) place.unite(frame->m_rcFrame);
        if (const CTable* table = holder.getTable()) {
            const int32_t reach = LineReachOf(*table);
            place.inflate(reach, reach);
        }
        return ToMemoRect(place);
    }

    // The text of a frame may have links of its own, so this comes last.
    void addLinkedFrames(const CPage& page) {
        for (const CFrame& frame : m_document.m_Frames)
            if (frame.m_pPage == &page) addLinkedFrame(frame);
    }

    void addMark(MemoTypedBox::Type type, const MemoRect& place) {
        auto& mark = m_shown.addItem<MemoTypedBox>();
        mark.m_bIsOverlay = true;
        mark.m_nType = type;
        mark.m_Rect = place;
    }

    void addPagePart(const MemoRect& place) {
        auto& part = m_shown.addItem<MemoPagePart>();
        part.m_bIsOverlay = true;
        part.m_Rect = place;
    }

    // Begins a table or group with its first text, and ends it with the first text outside.
    void enterFrame() {
        if (m_inWhole.contains(m_frame)) return;
        endWhole();
        const CFrame* whole = FindHolder(*m_frame);
        if (!whole || !isReadAsWhole(*whole)) return;
        const std::vector<CFrame*> held = whole->getHeldFrames(m_document);
        m_inWhole.insert(held.begin(), held.end());
        addMark(MemoTypedBox::kBlockStart, placeOf(*whole));
        addPagePart(placeOf(*whole));
    }

    bool isReadAsWhole(const CFrame& holder) {
        const auto [known, isNew] = m_isReadAsWhole.try_emplace(&holder);
        if (isNew) known->second = IsReadAsWhole(m_document, holder);
        return known->second;
    }

    void endWhole() {
        if (!m_inWhole.empty()) addMark(MemoTypedBox::kBlockEnd, {});
        m_inWhole.clear();
    }

    void addLoosePictures(int32_t above) {
        for (; m_nextLoose < m_loose.size() && m_loose[m_nextLoose].place.top < above; ++m_nextLoose) {
            const LooseObject& object = m_loose[m_nextLoose];
            if (object.frame)
                addPictures(object.frame);
            else
                addPagePart(ToMemoRect(object.place));
        }
    }

    void addCharacter(const CLine& line, int32_t index) {
        const CTextChar& cell = *line.getChar(index);
        if (cell.getKind() == CharKind::anchor) return addPictures(m_document.findFrameById(cell.code));
        const bool isField = cell.getKind() == CharKind::field;
        if (isField && (cell.getSubKind() & (kFieldStart | kFieldEnd))) {
            const int16_t link = linkOf(cell.code);
            if (link < 0) return;  // a comment may begin or end within a link
            m_link = cell.getSubKind() & kFieldStart ? link : int16_t{-1};
            m_part = nullptr;
            return;
        }
        const std::u16string text = textOf(line, cell);
        const std::optional<VxRect> place = getCharRangeRect(m_document, line, index, index + 1);
        if (text.empty() || !place) return;
        if (!m_block) {
            m_block = &m_shown.addItem<MemoTextBlock>();
            m_block->m_bIsOverlay = true;
            m_block->m_bRightToLeft = m_document.m_ParaAttrPool.get(line.m_nParaAttr).rightToLeft;
            m_block->m_nSpaceAbove = spaceAbove(line, m_document.getCharAttr(cell).size);
        }
        // A link is one part even if its attributes change, because it is touched as a whole.
        if (!m_part || (m_link < 0 && cell.attrIndex != m_attr)) {
            m_attr = cell.attrIndex;
            constexpr uint32_t kLinkBlue = 0xFF0000;
            MemoFontRecord look = LookOf(m_document, m_document.m_CharAttrPool.get(m_attr), text[0]);
            const bool marksLinks = m_document.m_FieldList->m_bUnderlinesLinks;
            if (m_link >= 0 && marksLinks && look.m_nColor <= 1) look.m_nColor = kLinkBlue;
            m_part = &m_block->addParagraph({}, m_pages.internFont(look));
            m_part->m_nLink = m_link;
            m_part->m_bBeginsLine = m_block->m_Paragraphs.size() > 1 && m_followsBreak;
            m_part->m_Bounds = *place;
            m_part->m_CharRects.reserve(LengthOfRun(line, index));
        }
        m_part->m_Text += text;
        m_part->m_CharRects.resize(m_part->m_Text.size(), *place);
        m_part->m_Bounds.unite(*place);
        m_followsBreak = cell.code == kLineBreak && IsPlainTextCharacter(cell);
        if (m_followsBreak) m_part = nullptr;
    }

    // Paragraphs stand apart as on the page, but never by more than a line.
    int32_t spaceAbove(const CLine& line, int32_t fontSize) const {
        const int32_t height = fontSize * 4 / 3;
        if (!m_lastText || m_lastText->getFrame() != line.getFrame()) return 0;
        const int32_t space = WrapSub(line.m_nBaseline, m_lastText->m_nBaseline) - height;
        return space < height / 4 ? 0 : std::min(space, height);  // lines may also be a little further apart
    }

    // Adds the pictures after the preceding text of the paragraph.
    void addPictures(CFrame* frame) {
        if (CFrameList* members = frame ? frame->getChildren() : nullptr) {
            if (isReadAsWhole(*frame)) {
                if (!HasText(m_document, *frame))
                    addPagePart(placeOf(*frame));  // else it comes with its text
                return;
            }
            for (CFrame& member : *members) addPictures(&member);
            return;
        }
        const CPresetShape* shape = frame ? frame->m_pShapeAttr.get() : nullptr;
        if (shape && shape->isTextEffect()) return addPagePart(placeOf(*frame));
        CPictureFrame* shown = AsPictureFrame(frame);
        // It can also be the fill of a shape that has room for text. A texture is only decoration.
        const bool hasPicture = shown && shown->m_bVisible && !shown->m_Tiles && shown->isPlainTextEmpty();
        const CPictureData* picture = hasPicture ? shown->getPictureData() : nullptr;
        if (!picture) return;
        auto look = std::make_shared<ShapeItem>(MemoShape::kPictureFrame);
        look->framePicture.attributes = shown->getShownAttr();
        auto& item = m_shown.addItem<MemoShape>();
        item.m_bIsOverlay = true;
        item.m_nShapeType = MemoShape::kPictureFrame;
        item.m_Rect = RectOf(*shown);
        item.m_nLink = m_link >= 0 ? m_link : linkOf(shown->getHyperlinkId());
        item.m_pLook = std::move(look);
        item.addAttribute<MemoShapePicture>(
            {.picture = static_cast<uint16_t>(m_shown.m_Pictures.size()), .isFill = false});
        m_shown.addPicture().setSourceRecord(picture->bitmap.source());
    }

    void addLinkedFrame(const CFrame& frame) {
        if (const int16_t link = linkOf(frame.getHyperlinkId()); link >= 0) {
            auto& area = m_shown.addItem<MemoShape>();
            area.m_bIsOverlay = true;
            area.m_Rect = RectOf(frame);
            area.m_nLink = link;
        }
        if (const CFrameList* members = frame.getChildren())
            for (const CFrame& member : *members) addLinkedFrame(member);
    }

    // The displayed text of a character: for a page number field its digits.
    std::u16string textOf(const CLine& line, const CTextChar& cell) const {
        if (!IsReadText(m_document, cell)) return {};
        std::u16string generated = getGeneratedText(m_document, line.getPage(), cell);
        if (!generated.empty()) return generated;
        if (cell.code == u'\t' || cell.code == kLineBreak || cell.code == kNoBreakSpace) return u" ";
        if (cell.code < u' ' || cell.code == kSoftHyphen) return {};
        const auto code = static_cast<char16_t>(cell.code);
        return {ShowsCapitals(m_document.getCharAttr(cell)) ? ToCapitalLetter(code) : code};
    }

    int16_t linkOf(int32_t field) const {
        const auto* link = dynamic_cast<const CHyperlink*>(m_document.m_FieldList->findById(field));
        if (const std::u16string place = link ? TargetWithin(m_document, *link) : u""; !place.empty())
            return m_pages.internString(RefString(place), 0);
        const bool isAddress =
            link && (link->m_nLinkType == LinkType::web || link->m_nLinkType == LinkType::mail);
        if (!isAddress || link->m_strTarget.isEmpty()) return -1;
        return m_pages.internString(link->m_strTarget, 0);
    }

    CWpDocument& m_document;
    MemoObject& m_pages;
    MemoPage& m_shown;
    MemoTextBlock* m_block = nullptr;
    MemoParagraph* m_part = nullptr;  // text of one line with the same link and attributes
    int32_t m_attr = 0;               // the part's
    bool m_followsBreak = false;      // the next character of the paragraph
    const CFrame* m_frame = nullptr;
    const CLine* m_lastText = nullptr;
    bool m_paragraphEnded = false;
    int16_t m_link = -1;
    std::unordered_map<const CFrame*, bool> m_isReadAsWhole;
    std::unordered_set<const CFrame*> m_inWhole;  // the frames of the table or group that is being added
    std::vector<LooseObject> m_loose;
    size_t m_nextLoose = 0;
};

}  // namespace

void AddPageText(CWpDocument& document, const CPage& page, MemoObject& pages, MemoPage& shown) {
    PageText text(document, page, pages, shown);
    // The page of a text file has any length. What finds no room is shown, but not searched.
    for (const CLine* line : GetReadingLines(document, page)) {
        if (!hasRoomForText()) break;
        text.add(*line);
    }
    text.finish(page);
}

}  // namespace kx
