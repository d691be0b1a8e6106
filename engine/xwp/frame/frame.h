// A frame: a box on a page with its content. Columns of text, text boxes, headers, tables and their cells,
// pictures, drawings and groups of frames are all frames; the type says which, and what the frame owns.
//
// Where a frame is kept depends on what it is for. A page owns its columns, header, footer and note areas. A
// table's cell owns its own frame, a group its members. All others, whether they float on a page or are in
// the text, belong to the document (CWpDocument::m_Frames) and name their page.
//
// A frame that moves with the text has an anchor there: a character of kind `anchor` whose code is the
// frame's id. The frame in turn has the line and index of that character (m_pAnchorLine, m_nAnchorIndex); the
// functions of anchor.h keep both sides consistent. An inline frame sits in its line like a character, a
// floating one is placed relative to something (HorzRelative, VertRelative).
//
// Lengths are twips, on the page.
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/frame_list.h"
#include "engine/xwp/model/line_pointer.h"
#include "engine/xwp/model/owning_list.h"
#include "engine/xwp/model/part_ptr.h"

namespace kx {

class CDrawObject;
class CLine;
class CLineList;
class CPage;
class CPresetShape;
class CTable;
class CTableCell;
class CWpDocument;
class EngineBitmap;
struct FormControl;
struct FrameDrawing;
struct ImageAttributes;
struct VideoEntry;

// The numbers are stored in files.
enum class FrameType : uint8_t {
    none = 0,
    group = 1,
    body = 2,  // a column through which the document's text runs
    textBox = 3,
    line = 4,
    rectangle = 6,  // pictures too
    ellipse = 7,
    polygon = 8,  // and what is drawn by hand
    quarterArc = 9,
    angleArc = 10,
    table = 15,
    cell = 16,
    noteArea = 18,  // the footnotes below a column
    header = 19,
    footer = 20,
    embedded = 22,     // a frame of an HTML page
    placeholder = 23,  // of a slide's notes: has text, which most operations leave alone
    chart = 24,
};
// The frames that count as text: columns, text boxes, cells, note areas, headers and footers.
constexpr bool IsTextFrame(FrameType type) {
    return type == FrameType::body || type == FrameType::textBox || type == FrameType::cell ||
           (type >= FrameType::noteArea && type <= FrameType::footer);
}
constexpr bool IsDrawingFrame(FrameType type) {
    return type == FrameType::line || (type >= FrameType::rectangle && type <= FrameType::angleArc);
}
// The frames whose text runs on in another.
constexpr bool IsFlowFrame(FrameType type) {
    return type == FrameType::body || type == FrameType::cell || type == FrameType::noteArea;
}

enum class TextAnchor : uint8_t { top = 0, middle = 1, bottom = 2 };
enum class Autofit : uint8_t { none = 0, shrinkText = 1, growFrame = 2 };
enum class WrapMode : uint8_t { none = 0, square = 1, topAndBottom = 2 };
// Where text flows beside a frame. Notes have the numbers.
enum class WrapSide : uint8_t { both = 0, larger = 1, left = 2, right = 3 };
enum class InlineAlign : uint8_t { none = 0, left = 1, right = 2 };
enum class HorzRelative : uint8_t { page = 0, margin = 1, column = 2, text = 3, character = 4 };
enum class VertRelative : uint8_t { page = 0, margin = 1, paragraph = 2, line = 3, column = 4 };

// The frames that are put on a page together with their parent.
enum FrameParts : uint8_t { kCellFrames = 1, kAnchoredFrames = 2, kGroupMembers = 4, kAllParts = 7 };

// What a picture frame releases with its cached images.
enum class CacheRelease : uint8_t { pixels, bitmap, bitmapAndSource };

enum class BoundsMode : uint8_t { frame = 0, redraw = 1, drawn = 2 };

// How much a frame's width and height include: its distances to the text, and the line around a picture.
enum class FrameExtent : uint8_t { frame, withDistances, withDistancesAndLine };

struct FrameInsets {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    friend bool operator==(const FrameInsets&, const FrameInsets&) = default;
};

// A frame of an HTML page, with the attributes it had there.
struct CEmbeddedFrameData {
    int32_t kind = 0;
    std::string source;
    std::string name;
    std::vector<std::pair<std::string, std::string>> parameters;
};

// Data that the note app attaches to an object.
struct NoteDataRecord {
    RefString name;
    RefString value;
    int32_t number = 0;
    VxRect rect{0, 0, 0, 0};
};

// What the user changed in a frame. When a presentation is saved, everything else is copied from the old
// file.
enum FrameEdit : uint8_t {
    kNewFrame = 1,
    kTextEdited = 2,
    kObjectEdited = 4,
    kShapeEdited = 8,
    kTextRestructured = 16,  // its paragraphs or their looks
};

// The handles around a selected frame.
enum class FrameHandle : int8_t {
    none = -1,
    unknown = 0,  // not determined yet
    left = 2,
    right = 3,
    top = 4,
    bottom = 5,
    topLeft = 6,
    topRight = 7,
    bottomRight = 8,
    bottomLeft = 9,
    rotation = 10,
};

// How a box and its text fit. Readers and edits set it, and layout/frame_fit carries it out.
struct TextFit {
    Autofit rule = Autofit::none;
    bool mayOverflow = false;  // lines for which the box has no room are seen
    bool autoWidth = false;    // the box is as wide as its longest line
    bool noWrap = false;       // no line is broken at the sides of the box
};

// The properties that copies of a frame share.
struct FrameProperties {
    // ---- What it is
    FrameType m_nType = FrameType::none;
    int32_t m_nOrderId = 0;  // its lasting id: header_copies.h
    // A column and its note area have each other's id, the parts of a divided cell that of the first.
    int32_t m_nLinkId = 0;
    RefString m_strTag;
    std::shared_ptr<const FormControl> m_pFormControl;  // of a web page; else null

    // ---- Where it is
    CPage* m_pPage = nullptr;  // setPage
    int32_t m_nPageNum = 0;    // the page it was made on
    VxRect m_rcFrame{0, 0, 0, 0};
    FrameInsets m_rcWrapDist;   // to the text around it
    FrameInsets m_rcTextInset;  // to its own text
    int32_t m_nZOrderKey = CFrameList::kTop;
    CTableCell* m_pCell = nullptr;  // of a cell's frame

    // ---- Its place in the text
    static constexpr uint8_t kFloating = 0, kInline = 1;
    uint8_t m_nInlineMode = kFloating;
    InlineAlign m_nInlineAlign = InlineAlign::none;
    HorzRelative m_nHorzRelative = HorzRelative::page;
    VertRelative m_nVertRelative = VertRelative::page;
    int32_t m_nPosX = 0;  // of a floating frame, from the origin that these define
    int32_t m_nPosY = 0;
    bool m_bParaRelative = false;  // its line makes room for it below the text
    bool m_bKeepInside = false;    // within the frame that holds the anchor
    WrapSide m_nWrapSide = WrapSide::both;
    WrapMode m_nWrapMode = WrapMode::none;
    bool m_bBehindText = false;

    // ---- Its text
    bool m_bVerticalText = false;
    uint8_t m_nTextDirection = 0;  // text_direction.h
    TextAnchor m_nTextAnchor = TextAnchor::top;
    TextFit m_Fit;

    // ---- How it is drawn
    bool m_bVisible = true;
    bool m_bExcludedFromPage = false;  // not drawn with the page
    bool m_bDrawText = true;
    bool m_bNoOutline = false;  // no guide around it while editing
    bool m_bLaidOut = false;

    // ---- For notes and slides
    int32_t m_nNoteObjType = 0;       // 1 to 99, 0 for none
    int32_t m_nPlaceholderType = -1;  // PlaceholderType (model/slide_info.h), -1 for none
    int32_t m_nPlaceholderIndex = -1;
    uint8_t m_nPlaceholderSize = 0;  // PlaceholderSize
    uint8_t m_nPlaceholderKind = 0;  // dml::PlaceholderKind
    uint32_t m_nShapeId = 0;         // in the slide that it was read from; 0 for none
    int32_t m_nConnectId = 0;
    int32_t m_nVideoId = -1;
    bool m_bHasHyperlink = false;  // a field of the document leads from here
    bool m_bFixedAngle = false;
    bool m_bPictureFrame = false;  // a CPictureFrame
    uint8_t m_nEditFlags = 0;      // FrameEdit: setEdited
    std::vector<NoteDataRecord> m_aNoteData;
};

class CFrame : public ListElement<CFrame, CFrameList>, public FrameProperties {
public:
    CFrame();
    explicit CFrame(FrameType type) : CFrame() { m_nType = type; }
    virtual ~CFrame();
    CFrame& operator=(const CFrame&) = delete;
    // A copy with its own content. It keeps the id, and is in no list and at no anchor. For one that
    // joins the document see create_frames.h.
    virtual std::unique_ptr<CFrame> clone() const;

    // Unique in the document: CWpDocument::newFrameId.
    int32_t getId() const { return m_nId; }
    void setId(int32_t id);

    // Where its anchor is; see anchor.h.
    LinePointer m_pAnchorLine;
    int32_t m_nAnchorIndex = 0;

    // ---- What it owns. The type decides; the others are null.
    void createContent();
    CLineList* getLineList() const;  // the text, that of a placeholder too
    CFrameList* getChildren() const;
    CTable* getTable() const;
    CEmbeddedFrameData* getEmbedded() const;
    // The drawing of a drawing frame, or the form of a picture that is cut to one; the border and background
    // of any other.
    CDrawObject* getDrawObject() const;
    std::unique_ptr<CPresetShape> m_pShapeAttr;  // the form, or border and background
    void setDrawObject(std::unique_ptr<CDrawObject> drawing);
    void setEmbedded(std::unique_ptr<CEmbeddedFrameData> embedded);
    // Removes the text and returns it; sets another one.
    std::unique_ptr<CLineList> takeLineList();
    void setLineList(std::unique_ptr<CLineList> lines);
    // Appends the text of another frame.
    void mergeTextFrom(CFrame& other);

    // ---- Text. Null without; a placeholder counts as without.
    CLineList* getTextBody() const { return IsTextFrame(m_nType) ? getLineList() : nullptr; }
    CLine* getFirstLine() const;
    CLine* getLastLine() const;
    CLine* getFirstUnplacedLine() const;
    // The frame in which its text goes on, and the one from which it comes (model/text_flow.cpp).
    CFrame* getNextLinkedFrame() const;
    CFrame* getPrevLinkedFrame() const;
    bool isPlainTextEmpty() const;
    // Marks read as blanks, the end of a paragraph as carriage return and line feed.
    std::u16string getPlainText() const;
    bool isTextOverflowing() const;
    // Holds the text of a slide's box that grew with it inside from now on. True for such a box.
    bool claimOverflowTextBox(const CWpDocument& document);

    // ---- Where it belongs
    // `parts` says whether its cells, its members and the frames anchored in its text move, too (FrameParts).
    void setPage(const CWpDocument& document, CPage* page, uint8_t parts);
    CWpDocument* getOwnerDocument() const;  // null on no page
    // Every frame that moves with it, at any depth: members, cells, and the frames anchored in its text.
    std::vector<CFrame*> getHeldFrames(const CWpDocument& document) const;
    // Puts another frame in its place, in the list or cell and in the text, and returns this one. Null, and
    // nothing happens, when it is in no list or cell.
    std::unique_ptr<CFrame> replaceWith(CWpDocument& document, std::unique_ptr<CFrame> replacement);
    int32_t getTableId() const;      // all parts of a divided table share it; 0 for other frames
    int32_t getHyperlinkId() const;  // 0 for none
    int32_t getZOrderIndex() const;  // from 0 up; behind the text from -1 down

    // ---- Size and place (frame_bounds.cpp)
    bool isInline() const { return m_nInlineMode != kFloating; }
    int32_t getWidth(FrameExtent extent = FrameExtent::frame) const;
    int32_t getHeight(FrameExtent extent = FrameExtent::frame) const;
    int32_t getObjectLineWidth() const;  // of the line around a picture; 0 for other frames
    VxRect getWrapRect() const;
    bool wrapsText() const;  // itself, or a member of it
    void getBoundingRect(VxRect& bounds, BoundsMode mode) const;
    // The same with text that runs over the frame's edges.
    void getBoundsWithText(VxRect& bounds, BoundsMode mode) const;
    // With updateText, the text of a shape gets the room that the shape leaves it.
    void setRect(const VxRect& rect, bool updateText = false);
    void moveTo(const VxRect& rect);  // with getHeldFrames
    // Gives the text the room that the frame's shape leaves it; refitText also lays it out there.
    void updateTextRect();
    void refitText();
    // Width to height, computed on first use and kept when the rectangle changes.
    float getAspectRatio();
    void setAspectRatio(float ratio);
    // In the continuous view, shrinks it to what the page has room for.
    void fitToPageArea(const CWpDocument& document);

    // Between the page and the frame's top left corner.
    VxPoint pointToPage(VxPoint point) const { return point += m_rcFrame.topLeft(); }
    VxPoint pointToFrame(VxPoint point) const { return point -= m_rcFrame.topLeft(); }
    VxRect rectToPage(VxRect rect) const { return rect.offsetBy(m_rcFrame.left, m_rcFrame.top); }
    VxRect rectToFrame(VxRect rect) const { return rect.offsetBy(-m_rcFrame.left, -m_rcFrame.top); }

    // ---- Angle and mirror image (frame_turns.cpp)
    int32_t getRotation() const;  // degrees, 0 to 359
    void setRotation(int32_t degrees);
    bool isFlippedHorizontal() const;
    bool isFlippedVertical() const;
    // A group is mirrored as a whole. False for frames that cannot be.
    bool flipHorizontal();
    bool flipVertical();
    void setFlipHorizontal(bool on) {
        if (on != isFlippedHorizontal()) flipHorizontal();
    }
    void setFlipVertical(bool on) {
        if (on != isFlippedVertical()) flipVertical();
    }
    // For readers of formats that store the box of a shape rotated by 90 degrees (rotation.h).
    void normalizeRotatedBox();

    // ---- Touch (frame_touch.cpp). Tolerances are twips.
    bool hitTest(int32_t x, int32_t y, int32_t tolerance) const;
    // The rotation handle is this far above the frame.
    FrameHandle hitHandle(VxPoint point, int32_t tolerance, int32_t rotateDistance);
    FrameHandle m_nHitHandle = FrameHandle::unknown;  // what hitHandle found last
    bool canResize() const;
    bool canRotate() const;

    // ---- Drawing
    virtual void draw(const FrameDrawing& drawing);
    virtual void invalidateCache(CacheRelease what = CacheRelease::bitmap);
    virtual void releaseCachedImages();
    // Of its fill, in percent. More than 100 counts as 0.
    void setTransparency(int32_t percent);
    int32_t getTransparency() const;
    // The opacity of its line, up to 255. More counts as 0.
    void setAlpha(int32_t opacity);
    int32_t getAlpha() const;

    // The adjustments of its picture: brightness, contrast, greyscale, crop and so on. Its opacity and mirror
    // image are those of the frame. Other frames than picture frames always have the defaults. A brightness
    // or contrast beyond 100 percent counts as 0.
    const ImageAttributes& getPictureAttr() const;
    void setPictureAttr(const ImageAttributes& attr);

    // Records what the user changed, also for the table around it, and marks the page as changed.
    void setEdited(uint8_t edits);
    void setModified() { setEdited(kTextEdited); }

    // ---- Videos of notes, which its page lists
    void attachVideo(const RefString& path);
    VideoEntry* findVideoEntry() const;  // null without one

protected:
    CFrame(const CFrame& other);

private:
    int32_t m_nId = 0;
    float m_fAspectRatio = 0;  // 0 until somebody asks
    std::variant<std::monostate, std::unique_ptr<CLineList>, std::unique_ptr<CFrameList>, PartPtr<CTable>,
                 std::unique_ptr<CDrawObject>, std::unique_ptr<CEmbeddedFrameData>>
        m_pContent;
    std::unique_ptr<ImageAttributes> m_pPictureAttr;  // null for the defaults
    std::unique_ptr<EngineBitmap> m_pCachedImage;
};

}  // namespace kx
