#include "engine/ppt/display/display_page.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/ppt/display/text_layout.h"
#include "engine/ppt/model/paragraph_space.h"
#include "engine/ppt/model/show_link.h"
#include "engine/shape/effect3d/shape_solid.h"
#include "engine/shape/text_effect/text_outline.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/frame/rotation.h"

namespace kx::ppt {

namespace {

MemoRect ToMemoRect(const VxRect& rect) {
    return {rect.left, rect.top, WrapSub(rect.right, rect.left), WrapSub(rect.bottom, rect.top)};
}

int32_t TurnOfFlow(ShapeTextFormat::Flow flow) {
    return flow == ShapeTextFormat::Flow::horizontal ? 0 : flow == ShapeTextFormat::Flow::up ? 270 : 90;
}

bool StandsUpright(ShapeTextFormat::Flow flow, char16_t unit) {
    constexpr char16_t kFirstEastAsian = 0x1100;
    return flow >= ShapeTextFormat::Flow::stacked ||
           (flow == ShapeTextFormat::Flow::eastAsian && unit >= kFirstEastAsian &&
            !IsSidewaysInVertical(unit, false));
}

// In East Asian vertical text a comma or full stop is at the upper right of its cell.
bool StandsInCorner(ShapeTextFormat::Flow flow, char16_t unit) {
    return flow == ShapeTextFormat::Flow::eastAsian && (unit == u'、' || unit == u'。');
}

// The insets keep their sides of the shape when the text is rotated.
TextInsets TurnedInsets(const TextInsets& insets, int32_t turn) {
    if (turn == 90) return {insets.top, insets.right, insets.bottom, insets.left};
    return turn == 270 ? TextInsets{insets.bottom, insets.left, insets.top, insets.right} : insets;
}

MemoParagraphFormat ParagraphFormatOf(const TextParagraph& paragraph, const TextInsets& insets) {
    using enum MemoAlignment;
    constexpr MemoAlignment kAlignments[] = {left, centre, right, justified, justified};
    return {.firstLineIndent = WrapSub(paragraph.firstLineIndent, paragraph.textIndent),
            .leftIndent = insets.left,
            .topInset = insets.top,
            .rightIndent = insets.right,
            .bottomInset = insets.bottom,
            .alignment = kAlignments[static_cast<size_t>(paragraph.alignment)],
            .lineSpacing = paragraph.lineSpacing.twips(paragraph.largestSize()),
            .spaceBefore = ShownSpace(paragraph, paragraph.spaceBefore),
            .spaceAfter = ShownSpace(paragraph, paragraph.spaceAfter)};
}

VxRect TurnedCell(VxRect cell, double degrees, VxPoint centre) {
    VxPoint distance = RotatePoint(degrees, centre, cell.center());
    distance -= cell.center();
    cell.offset(distance.x, distance.y);
    return cell;
}

class DisplayList {
public:
    DisplayList(const SlideView& view, const ShapeFillFormat& background, MemoObject& document,
                MemoPage& page)
        : m_view(view), m_background(background), m_document(document), m_page(page) {}

    void AddBackgroundItem();
    void addShapes(const std::vector<SlideShape>& shapes, bool isOnMaster);

private:
    // The text rectangle of a shape before rotation about its centre.
    struct TextPlace {
        VxRect box;
        int32_t degrees;
        uint32_t background;
        bool isSearched;
        bool isInPicture = false;  // which shows it
    };

    void AddShapeItem(const SlideShape& shape, int16_t memoType);
    void addTextPicture(const SlideShape& shape);
    void AddPictureAttribute(const SlideImage& image, bool isFill, MemoShape& item);
    MemoTypedBox& addMark(MemoTypedBox::Type type, const VxRect& rect);
    void addText(const SlideShape& shape, bool isOnMaster);
    void addBentText(const SlideShape& shape);
    void EmitPictureBullet(const TextPiece& piece, const TextPlace& place);
    void EmitPieceHorizontal(const TextPiece& piece, const TextPlace& place, bool isRightToLeft);
    static void placeLetters(const TextPiece& piece, const TextPlace& place, MemoTextBlock& block);
    void EmitPieceVertical(const TextPiece& piece, const TextPlace& place, ShapeTextFormat::Flow flow);
    MemoTextBlock& addBlock(const MemoRect& rect, const TextPlace& place);
    void addSpan(const TextSpan& span, std::u16string text, const TextPlace& place, MemoTextBlock& block);
    int16_t RegisterDisplayString(const std::u16string& target);

    const SlideView& m_view;
    const ShapeFillFormat& m_background;
    MemoObject& m_document;
    MemoPage& m_page;
};

int16_t DisplayList::RegisterDisplayString(const std::u16string& target) {
    if (std::optional<ShowLink> inShow = ShowLink::parse(target)) {
        if (inShow->jump == ShowLink::Jump::slide) {
            const auto now = m_view.numbersNow.find(inShow->slide);
            if (now == m_view.numbersNow.end()) return -1;
            inShow->slide = now->second;
        }
        return m_document.internString(RefString(inShow->address()), 0);
    }
    if (target.empty() || target.starts_with(u'#')) return -1;  // a place in a slide
    return m_document.internString(RefString(target), 0);
}

// ---- Shapes

void DisplayList::AddPictureAttribute(const SlideImage& image, bool isFill, MemoShape& item) {
    if (!image) return;
    item.addAttribute<MemoShapePicture>(
        {.picture = static_cast<uint16_t>(m_page.m_Pictures.size()), .isFill = isFill});
    EngineBitmap& bitmap = m_page.addPicture();
    if (image.data)
        bitmap.setSourceStream(PictureOf(image.data));
    else
        bitmap.setSourceStream(image.source);
}

void DisplayList::AddShapeItem(const SlideShape& shape, int16_t memoType) {
    const ShapeFillFormat& fill = shape.hasBackgroundFill ? m_background : shape.fill;
    if (fill.type == ShapeFill::Type::none && !shape.line.isVisible() && !shape.picture &&
        shape.hyperlink.empty())
        return;
    if (shape.picture && shape.type == SlideShape::kRectangle) {  // as a frame it keeps the fill behind it
        SlideShape frame = shape;
        frame.type = kPictureFrameType;
        return AddShapeItem(frame, memoType);
    }
    const bool isCutToForm = shape.picture && shape.type != kPictureFrameType;
    auto look = std::make_shared<ShapeItem>(shape.toShapeItem());
    if (isCutToForm && fill.type != ShapeFill::Type::none) {
        SlideShape behind = shape;  // seen where the picture is clear, and beside it
        behind.picture.reset();
        behind.line = {};
        behind.hyperlink.clear();
        behind.object3D.reset();
        AddShapeItem(behind, static_cast<int16_t>(shape.type));
        look->shadow = {};
    }
    look->fill = fill;
    auto& item = m_page.addItem<MemoShape>();
    item.m_Rect = ToMemoRect(look->box);
    item.m_nShapeType = memoType;
    item.m_nLink = RegisterDisplayString(shape.hyperlink);
    if (isCutToForm) {
        look->fill = {.type = ShapeFill::Type::picture, .picture = *shape.picture};
    } else {
        AddPictureAttribute(fill.image, true, item);
    }
    if (shape.picture) AddPictureAttribute(shape.picture->image, isCutToForm, item);
    item.m_pLook = std::move(look);
    if (shape.object3D && IsSolid(*shape.object3D))
        item.m_pSolid = std::make_shared<ShapeSolid>(
            ShapeSolid{*shape.object3D, shape.scene3D.value_or(Scene3DProperties())});
}

void DisplayList::addTextPicture(const SlideShape& shape) {
    AddShapeItem({.pose = shape.pose, .type = kPictureFrameType, .picture = shape.textPicture},
                 kPictureFrameType);
}

void DisplayList::AddBackgroundItem() {
    const SlideShape slide{
        .pose = ShapePose::fromDrawingMl(0, 0, m_view.size.x, m_view.size.y),
        .fill = m_background.type == ShapeFill::Type::none ? PlainBackground() : m_background};
    AddShapeItem(slide, MemoShape::kBackground);
}

MemoTypedBox& DisplayList::addMark(MemoTypedBox::Type type, const VxRect& rect) {
    auto& mark = m_page.addItem<MemoTypedBox>();
    mark.m_nType = type;
    mark.m_Rect = ToMemoRect(rect);
    return mark;
}

void DisplayList::addShapes(const std::vector<SlideShape>& shapes, bool isOnMaster) {
    for (const SlideShape& shape : shapes) {
        const bool isEmpty = !shape.hasText() && !shape.picture && !shape.isGroup();
        if (!shape.isVisible || (shape.placeholder && (isOnMaster || isEmpty))) continue;
        if (shape.isGroup()) {
            addMark(MemoTypedBox::kGroupStart, shape.pose.rect());
            addShapes(shape.members, isOnMaster);
            addMark(MemoTypedBox::kGroupEnd, shape.pose.rect());
            // Comes after the links of the group's members, which are found first.
            AddShapeItem({.pose = shape.pose, .hyperlink = shape.hyperlink}, SlideShape::kRectangle);
            continue;
        }
        AddShapeItem(shape, static_cast<int16_t>(shape.picture ? kPictureFrameType : shape.type));
        if (shape.textPicture) addTextPicture(shape);
        if (shape.hasText()) addText(shape, isOnMaster);
        if (IsTextEffectShapeType(shape.type) && !isOnMaster) addBentText(shape);
        if (!shape.media) continue;
        auto& link = m_page.addItem<MemoStringBox>();
        link.m_Rect = ToMemoRect(shape.pose.rect());
        link.m_Text = RefString(shape.media->path);
        link.m_nLinkKind = static_cast<int8_t>(shape.media->kind);
    }
}

// ---- Text

MemoTextBlock& DisplayList::addBlock(const MemoRect& rect, const TextPlace& place) {
    auto& block = m_page.addItem<MemoTextBlock>();
    block.m_Rect = rect;
    block.m_Layout.angle = static_cast<int16_t>(place.degrees);
    block.m_Layout.rotationCentre = place.box.center();
    block.m_bSearched = place.isSearched;
    return block;
}

void DisplayList::addSpan(const TextSpan& span, std::u16string text, const TextPlace& place,
                          MemoTextBlock& block) {
    const TextRunFormat& format = span.format;
    const uint16_t font = m_document.internFont({.m_FaceName = format.faceName,
                                                 .m_nSize = static_cast<int16_t>(format.size),
                                                 .m_bBold = format.bold,
                                                 .m_bItalic = format.italic,
                                                 .m_bUnderline = format.underline,
                                                 .m_bStrikeout = format.strikeThrough,
                                                 .m_nColor = format.color,
                                                 .m_bOutline = format.isHollow,
                                                 .m_nShadowColor = format.shadowColour(place.background),
                                                 .m_bEmboss = format.emboss,
                                                 .m_nScript = uint8_t(format.baseline > 0   ? 1
                                                                      : format.baseline < 0 ? 2
                                                                                            : 0),
                                                 .m_nBackColor = format.highlight.value_or(kNoColor),
                                                 .m_nLetterSpacing = format.letterSpacing});
    block.addParagraph(std::move(text), font).m_nLink = RegisterDisplayString(span.link);
}

void DisplayList::EmitPictureBullet(const TextPiece& piece, const TextPlace& place) {
    const int32_t height = piece.pictureHeight;
    const VxPoint middle = RotatePoint(place.degrees, place.box.center(),
                                       {WrapAdd(place.box.left, piece.x + piece.width / 2),
                                        WrapAdd(place.box.top, piece.baseline - height / 2)});
    SlideShape bullet{.pose = {.x = static_cast<double>(middle.x),
                               .y = static_cast<double>(middle.y),
                               .width = static_cast<double>(piece.width),
                               .height = static_cast<double>(height),
                               .degrees = place.degrees},
                      .type = kPictureFrameType};
    bullet.picture.emplace().image.data = piece.picture;
    AddShapeItem(bullet, kPictureFrameType);
}

void DisplayList::EmitPieceHorizontal(const TextPiece& piece, const TextPlace& place, bool isRightToLeft) {
    const int32_t x = isRightToLeft ? piece.x - piece.spaceBehind : piece.x;
    MemoTextBlock& block = addBlock({WrapAdd(place.box.left, x), WrapAdd(place.box.top, piece.baseline),
                                     piece.width + piece.spaceBehind, piece.size},
                                    place);
    block.m_bRightToLeft = isRightToLeft;
    block.m_Layout.alignment = piece.isStretched ? MemoAlignment::justified
                               : isRightToLeft   ? MemoAlignment::right
                                                 : MemoAlignment::left;
    for (const TextSpan& span : piece.spans) addSpan(span, span.text, place, block);
    if (place.isInPicture) placeLetters(piece, place, block);
}

// They are found where they would stand without the picture.
void DisplayList::placeLetters(const TextPiece& piece, const TextPlace& place, MemoTextBlock& block) {
    block.m_bIsOverlay = true;
    const int32_t baseline = WrapAdd(place.box.top, piece.baseline);
    int32_t left = WrapAdd(place.box.left, piece.x);
    for (size_t i = 0; i < piece.spans.size(); ++i) {
        for (const int32_t width : piece.spans[i].advances) {
            const VxRect cell(left, WrapSub(baseline, piece.size), WrapAdd(left, width),
                              WrapAdd(baseline, piece.size / 4));
            block.m_Paragraphs[i].m_CharRects.push_back(TurnedCell(cell, place.degrees, place.box.center()));
            left = cell.right;
        }
    }
}

// Emits each character separately; upright ones are rotated back about their centre.
void DisplayList::EmitPieceVertical(const TextPiece& piece, const TextPlace& place,
                                    ShapeTextFormat::Flow flow) {
    constexpr double kMiddleAboveBaseline = 0.35;
    VxPoint at(WrapAdd(place.box.left, piece.x), WrapAdd(place.box.top, piece.baseline));
    for (const TextSpan& span : piece.spans) {
        const int32_t size = span.format.size, rise = ToInt(size * kMiddleAboveBaseline);
        for (size_t i = 0; i < span.text.size(); at.offset(span.advances[i++], 0)) {
            if (IsLowSurrogate(span.text[i])) continue;  // it was emitted with the first half
            MemoTextBlock& block = addBlock({at.x, at.y, span.advances[i], size}, place);
            addSpan(span, span.text.substr(i, UnitsOf(CharacterAt(span.text, i))), place, block);
            if (!StandsUpright(flow, span.text[i])) continue;
            VxPoint upright(WrapAdd(at.x, span.advances[i] / 2), WrapSub(at.y, rise));
            if (flow == ShapeTextFormat::Flow::stacked)
                upright.y = WrapSub(WrapAdd(place.box.top, place.box.bottom), upright.y);
            const VxPoint middle = RotatePoint(place.degrees, place.box.center(), upright);
            const int32_t corner = StandsInCorner(flow, span.text[i]) ? size * 3 / 5 : 0;
            block.m_Rect = {WrapSub(middle.x, size / 2 - corner), WrapAdd(middle.y, rise - corner), size,
                            size};
            block.m_Layout = {.alignment = MemoAlignment::centre,
                              .angle = static_cast<int16_t>((place.degrees + 270) % 360),
                              .rotationCentre = middle};
        }
    }
}

void DisplayList::addText(const SlideShape& shape, bool isOnMaster) {
    ShapeTextFormat text = *shape.text;
    for (TextParagraph& paragraph : text.paragraphs) {
        for (TextRun& run : paragraph.runs) {
            if (run.field == TextField::slideNumber) run.text = FormatSlideNumber(m_view.number);
            run.format.shadow |= shape.hasTextShadow();
        }
    }
    const int32_t turn = TurnOfFlow(text.flow);
    text.insets = TurnedInsets(text.insets, turn);
    const ShapePose pose = shape.textPose();
    const ShapeFillFormat& behind =
        shape.hasBackgroundFill || shape.fill.type == ShapeFill::Type::none ? m_background : shape.fill;
    const TextPlace place{turn != 0 ? rotateBox90(pose.rect()) : pose.rect(), (pose.degrees + turn) % 360,
                          behind.mainColor(), !isOnMaster, shape.textPicture.has_value()};

    const MemoRect box = ToMemoRect(place.box);
    const std::vector<TextPiece> pieces = LayoutShapeText(text, {box.width, box.height}).pieces;
    for (auto first = pieces.begin(), end = first; first != pieces.end(); first = end) {
        const TextParagraph& paragraph = text.paragraphs[first->paragraph];
        end = std::find_if(first, pieces.end(),
                           [&](const TextPiece& piece) { return piece.paragraph != first->paragraph; });
        const VxRect lines(place.box.left, WrapAdd(place.box.top, first->baseline - first->size),
                           place.box.right, WrapAdd(place.box.top, (end - 1)->baseline));
        MemoTypedBox& start = addMark(MemoTypedBox::kParagraphStart, lines);
        start.m_Format = ParagraphFormatOf(paragraph, text.insets);
        start.m_nFlag = 1;
        for (const TextPiece& piece : std::span(first, end)) {
            if (piece.picture)
                EmitPictureBullet(piece, place);
            else if (StandsUpright(text.flow, u'\uFFFF') && !place.isInPicture)
                EmitPieceVertical(piece, place, text.flow);
            else
                EmitPieceHorizontal(piece, place, paragraph.isRightToLeft);
        }
        addMark(MemoTypedBox::kParagraphEnd, lines);
    }
}

// It is drawn as a shape, and found where its letters would stand if they had all one width.
void DisplayList::addBentText(const SlideShape& shape) {
    const TextEffectRecord& effect = shape.textEffect;
    const std::vector<std::u16string_view> lines = LinesOfEffect(effect.text);
    if (lines.empty()) return;
    const VxRect box = shape.pose.rect();
    auto& block = m_page.addItem<MemoTextBlock>();
    block.m_bIsOverlay = true;
    block.m_Rect = {box.left, box.bottom, WrapSub(box.right, box.left), WrapSub(box.bottom, box.top)};
    const uint16_t font = m_document.internFont({.m_FaceName = effect.faceName,
                                                 .m_nSize = static_cast<int16_t>(effect.fontSize * 20),
                                                 .m_bBold = effect.isBold(),
                                                 .m_bItalic = effect.isItalic(),
                                                 .m_nColor = effect.color});
    const double height = shape.pose.height / static_cast<double>(lines.size());
    double top = shape.pose.y - shape.pose.height / 2;
    for (const std::u16string_view line : lines) {
        MemoParagraph& text = block.addParagraph(std::u16string(line) + u' ', font);
        const double width = shape.pose.width / static_cast<double>(text.m_Text.size());
        double left = shape.pose.x - shape.pose.width / 2;
        for (size_t i = 0; i < text.m_Text.size(); ++i, left += width) {
            const VxRect cell = ShapePose::fromDrawingMl(left, top, width, height).rect();
            text.m_CharRects.push_back(TurnedCell(cell, shape.pose.degrees, box.center()));
        }
        top += height;
    }
}

}  // namespace

std::unique_ptr<MemoPage> BuildSlideDisplayList(const SlideRecord& slide, const SlideView& view,
                                                MemoObject& document) {
    std::vector<const SlideRecord*> layers{&slide};
    std::optional<ShapeFillFormat> background = slide.background;
    bool showsShapes = slide.showsMasterShapes;
    for (const SlideRecord* master : view.masters) {
        if (!background) background = master->background;
        if (showsShapes) layers.insert(layers.begin(), master);
        showsShapes = showsShapes && master->showsMasterShapes;
    }
    if (!background) background = PlainBackground();

    auto page = std::make_unique<MemoPage>();
    page->m_Header.m_nExtentX = view.size.x;
    page->m_Header.m_nExtentY = view.size.y;
    if (slide.notes && slide.notes->text) page->m_Name = RefString(slide.notes->text->plainText());
    DisplayList list(view, *background, document, *page);
    list.AddBackgroundItem();
    for (const SlideRecord* layer : layers) list.addShapes(layer->shapes, layer != &slide);
    return page;
}

}  // namespace kx::ppt
