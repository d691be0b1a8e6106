/*
 * Writes INPUT, SELECT and TEXTAREA as frames that look like the controls and carry a FormControl
 * with their kind and state. Check boxes and radio buttons are drawn pixel by pixel into a bitmap,
 * which is kept in the importer's table of pictures for further use. The other controls become
 * text boxes through InsertBox. Their sizes are worked out in pixels, from attributes or measured
 * text, and become twips only there.
 */
#include "engine/html/convert/form_controls.h"

#include <cmath>

#include "engine/common/text/utf8.h"
#include "engine/html/convert/boxes.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/form_control.h"
#include "engine/html/parse/entities.h"
#include "engine/html/text/ascii.h"
#include "engine/html/text/byte_order.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/document.h"

namespace kx::html {

namespace {

// ---- Check boxes and radio buttons

using Toggle = FormControl::Kind;

constexpr int32_t kToggleSide = 22;  // pixels

// The darkness of a pixel, from 0 to 1. The origin is the centre, and y increases upwards.
double InkAt(Toggle toggle, bool isOn, double x, double y) {
    constexpr double kRadius = 7, kDotRadius = 4;
    const auto within = [](double distance, double reach) {
        // Full ink inside the reach and none outside, with a soft edge one pixel wide: at exactly
        // the reach it is 0.5.
        return std::clamp(reach - distance + 0.5, 0.0, 1.0);
    };
    // The greater of the two distances gives a square, the straight distance a circle.
    const double fromCentre =
        toggle == Toggle::radioButton ? std::hypot(x, y) : std::max(std::abs(x), std::abs(y));
    // The line is one pixel wide around 6.5. Pixel centres lie at halves, so a check box covers 14
    // of the 22 pixels and leaves 4 free on each side.
    const double outline = within(std::abs(fromCentre - kRadius + 0.5), 0.5);
    if (!isOn) return outline;
    if (toggle == Toggle::radioButton) return std::max(outline, within(fromCentre, kDotRadius));
    // The lowest point is at x = -1.5, y = -3. From there the line rises to 0 at x = -4.5 and to 3
    // at x = 4.5.
    const double tick = std::abs(x + 1.5) - 3;  // a V with a longer right arm
    return std::max(outline, std::abs(x) < 4.6 ? within(std::abs(y - tick), 1.4) : 0);
}

// A BMP file with a palette of greys.
SharedBytes DrawToggle(Toggle toggle, bool isOn) {
    // The rows of a BMP file take a multiple of four bytes, so 22 pixels need 24.
    constexpr uint32_t kFileHeader = 14, kInfoHeader = 40, kGreys = 256, kRowBytes = 24;
    constexpr uint32_t kPixelsAt = kFileHeader + kInfoHeader + 4 * kGreys;
    // The zeros matter: they stand for the header fields that are not written below, such as no
    // compression and a full palette, and for the padding of the rows.
    HeapBlock file = HeapBlock::zeroed(kPixelsAt + kRowBytes * kToggleSide);
    if (!file) return {};
    uint8_t* bytes = file.data();
    PutLE16(bytes, 'B' | 'M' << 8);
    PutLE32(bytes + 2, static_cast<uint32_t>(file.size()));
    // From offset 10 on, the fields follow each other without a gap: the offset of the pixels, the
    // size of the info header, width, height, and then planes and bits.
    uint8_t* field = bytes + 10;
    // Two fields of 16 bits are written as one number, with the planes in the lower half.
    constexpr uint32_t kOnePlaneOfEightBits = 1 | 8 << 16;
    for (uint32_t value :
         {kPixelsAt, kInfoHeader, uint32_t{kToggleSide}, uint32_t{kToggleSide}, kOnePlaneOfEightBits})
        PutLE32(std::exchange(field, field + 4), value);
    // The factor repeats the grey in all three colours, so 0x80 becomes 0x808080 and an index is
    // its own brightness.
    for (uint32_t grey = 0; grey < kGreys; ++grey)
        PutLE32(bytes + kFileHeader + kInfoHeader + 4 * grey, grey * 0x010101);

    constexpr double kCentre = (kToggleSide - 1) / 2.0;
    // With a positive height the rows of a BMP file go from the bottom up, which fits the upward y
    // of InkAt.
    for (int32_t y = 0; y < kToggleSide; ++y) {
        for (int32_t x = 0; x < kToggleSide; ++x) {
            const double ink = InkAt(toggle, isOn, x - kCentre, y - kCentre);
            // No ink gives white, 255, and full ink a dark grey, 55.
            bytes[kPixelsAt + y * kRowBytes + x] = static_cast<uint8_t>(255 - 200 * ink);
        }
    }
    return SharedBytes(std::move(file));
}

void InsertToggle(const Node& input, Toggle toggle) {
    const bool isOn = input.attributes().has("checked");
    const std::string name = std::string(toggle == Toggle::checkBox ? "HTML_CHECKBOX" : "HTML_RADIO") +
                             (isOn ? "1_IMAGE" : "2_IMAGE");
    // A new entry has no image, which is the sign to draw it. Each of the four combinations is
    // drawn once and then shared, also by the pages in frames.
    HtmlImporter::HtmlImagePicture& picture = input.converter.importer().pictures[name];
    if (!picture.image)
        picture = {.image = input.document().m_ImagePool->addImage(DrawToggle(toggle, isOn)),
                   .isShown = true};
    const int32_t side = pixelsToTwips(kToggleSide);
    std::unique_ptr<CFrame> frame = newPictureFrame(input.document(), picture, {side, side});
    frame->m_pFormControl = std::make_shared<FormControl>(FormControl{.kind = toggle, .isChecked = isOn});
    input.story.addFrame(std::move(frame), input.pen());
}

// ---- Boxes with a text

struct Colors {
    uint32_t fill;
    uint32_t line;
};
constexpr Colors kButton{0xC5D0D6, 0x6A3C00}, kField{0xFFFFFF, 0xB99D7F}, kPlain{0xC0C0C0, 0};
constexpr int32_t kRowPixels = FormControl::kListLineHeight;

CCharAttr LookOf(const Node& control) {
    constexpr uint16_t kFontPixels = 13;
    // The text of a control starts from the document's default look and not from that of the text
    // around it.
    CCharAttr look = control.document().m_CharAttrPool.m_Default;
    look.size = look.size2 = kFontPixels * kTwipsPerPixel;
    return look;
}

int32_t PixelWidthOf(const Node& control, std::u16string_view text) {
    // At most 256 characters are measured, so a longer text gets the width of its beginning.
    return twipsToPx(CharMetrics(control.document()).measureWideText(LookOf(control), text.substr(0, 256)));
}

void InsertBox(const Node& control, VxPoint pixels, Colors colors, std::u16string_view text,
               FormControl state) {
    constexpr int32_t kInset = 30;
    CParaAttr paragraph;
    paragraph.lineValue = 100;
    const Pen pen{LookOf(control), paragraph, nullptr};
    Story story(control.document(), Story::Gaps::dropped);
    for (size_t end; (end = text.find(u'\n')) != text.npos; text.remove_prefix(end + 1)) {
        story.addText(text.substr(0, end), pen);
        story.endParagraph(pen);
    }
    story.addText(text, pen);

    // The box is no wider than the room that the format offers. That limit is at least one pixel,
    // even where the format has no width.
    const VxPoint size(std::min(pixelsToTwips(pixels.x), std::max(control.format.width, kTwipsPerPixel)),
                       pixelsToTwips(pixels.y));
    std::unique_ptr<CFrame> box = CreateTextBox(control.document(), size, story.finish(pen));
    box->m_pFormControl = std::make_shared<FormControl>(std::move(state));
    // CreateTextBox makes a box that grows with its text, but a control keeps its height, so this
    // has to come afterwards.
    box->m_Fit.rule = Autofit::none;
    box->m_rcTextInset = {kInset, kInset, 0, 0};
    SetFill(*box->m_pShapeAttr, colors.fill);
    SetOutline(*box->m_pShapeAttr, {BorderStyle::solid, kTwipsPerPixel, colors.line});
    // The box stands in the text with the pen of its surroundings, while the text inside has the
    // pen made above.
    control.story.addFrame(std::move(box), control.pen());
}

int32_t ButtonWidth(const Node& input, std::u16string_view text) {
    constexpr int32_t kEmptyButton = 13, kAround = 5;
    const int32_t width = PixelWidthOf(input, text);
    // A text of 39 pixels gives 39 + 5 + 9 = 53.
    return text.empty() ? kEmptyButton : width + kAround + 3 * width / 13;
}

std::u16string TextOf(const HtmlElement& option) {
    std::string text;
    for (const std::unique_ptr<HtmlElement>& child : option.children) text += child->text;
    // Trimming comes before decoding, so a blank that is written as a reference stays.
    return Utf8ToUtf16(decodeCharacterReferences(Trimmed(text)));
}

// They may stand in groups.
void CollectOptions(const HtmlElement& parent, FormControl& list) {
    for (const std::unique_ptr<HtmlElement>& child : parent.children) {
        // Whatever is not an option is searched for options inside it; texts have no children and
        // add nothing.
        if (!child->is(Tag::option)) {
            CollectOptions(*child, list);
            continue;
        }
        // The size before the option is added is its index. If several are marked, the last one
        // wins.
        if (child->attributes.has("selected")) list.selected = list.options.size();
        list.options.push_back(TextOf(*child));
    }
}

}  // namespace

void ConvertInput(const Node& input) {
    const std::string type = Lowered(Trimmed(input.attributes()["type"]));
    if (type == "hidden") return;
    if (type == "checkbox") return InsertToggle(input, Toggle::checkBox);
    if (type == "radio") return InsertToggle(input, Toggle::radioButton);

    std::u16string value = Utf8ToUtf16(input.attributes()["value"]);
    if (type == "button" || type == "submit" || type == "reset" || type == "image")
        return InsertBox(input, {ButtonWidth(input, value), kRowPixels}, kButton, value,
                         {FormControl::Kind::button});
    // One dot stands for each UTF-16 unit, so the value itself does not get into the document.
    if (type == "password") value.assign(value.size(), u'•');
    constexpr int32_t kUsualField = 101, kLetterOfPath = 5;
    const int32_t size = ParseCount(input.attributes()["size"]).value_or(0);
    const bool isText = type != "file";  // also for other types, such as "search" or "email"
    const int32_t letter = isText ? FormControl::kLetterWidth : kLetterOfPath;
    // A stated size wins. Without one a text field has the usual width, and a file field is as
    // wide as a button with its value.
    const int32_t width = size > 0 ? size * letter + FormControl::kAroundField
                          : isText ? kUsualField
                                   : ButtonWidth(input, value);
    InsertBox(input, {width, kRowPixels}, kField, value, {FormControl::Kind::textField});
}

// As wide as its longest option, with the selected one as its text.
void ConvertSelect(const Node& select) {
    constexpr int32_t kArrowPixels = 23;
    FormControl list{FormControl::Kind::list};
    CollectOptions(select.element, list);
    // The two blanks are the least width. Options are compared by their number of characters, and
    // only the longest is measured.
    std::u16string longest = u"  ";
    for (const std::u16string& option : list.options)
        if (option.size() > longest.size()) longest = option;
    const int32_t rows = std::max(ParseCount(select.attributes()["size"]).value_or(1), 1);
    // This is a copy, since the list itself is moved into the state of the box. An empty list has
    // no entry to show.
    const std::u16string shown = list.options.empty() ? u"" : list.options[list.selected];
    InsertBox(select, {PixelWidthOf(select, longest) + kArrowPixels, rows * kRowPixels}, kPlain, shown,
              std::move(list));
}

void ConvertTextArea(const Node& area) {
    // Without usable attributes the area has 20 columns and one row.
    const int32_t columns = ParseCount(area.attributes()["cols"]).value_or(20);
    const int32_t rows = ParseCount(area.attributes()["rows"]).value_or(1);
    const VxPoint size(columns * FormControl::kLetterWidth + FormControl::kBesideArea,
                       rows * FormControl::kLineHeight + FormControl::kAboveArea);
    // Line ends inside the text remain, and InsertBox makes a paragraph of each line.
    InsertBox(area, size, kPlain, Utf8ToUtf16(decodeCharacterReferences(Trimmed(area.element.text))),
              {FormControl::Kind::textArea});
}

}  // namespace kx::html
