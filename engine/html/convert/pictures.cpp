/*
 * Turns an IMG element into a picture frame in the story. FindPicture tries the addresses of the
 * element in turn through getOrCreateHtmlPicture, which keeps what it loads on the importer.
 * SizeOf then fits the pixels to the wishes of the page and to the column, in twips, and
 * convertImageElement adds border, spacing and float before the story gets the frame. The second
 * of a pair inside and outside noscript is left out.
 */
#include "engine/html/convert/pictures.h"

#include <cstring>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/html/convert/boxes.h"
#include "engine/html/text/ascii.h"
#include "engine/image/codec/image_detect.h"
#include "engine/xwp/compose/picture_words.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/model/document.h"

namespace kx::html {

namespace {

constexpr VxPoint kPlaceholderPixels(28, 30);

// The result has no image when there is no file or no memory. An image whose size cannot be read
// is kept, but with isShown off and the size of the placeholder.
HtmlImporter::HtmlImagePicture ReadPicture(CWpDocument& document, const std::optional<Resource>& file) {
    const HtmlImporter::HtmlImagePicture missing{nullptr, kPlaceholderPixels};
    if (!file || file->bytes.empty()) return missing;
    HeapBlock bytes = HeapBlock::uninitialised(file->bytes.size());
    if (bytes) std::memcpy(bytes.data(), file->bytes.data(), bytes.size());
    SharedBytes encoded(std::move(bytes));
    ImageInfo info;
    // SizeOf divides by the width, so a picture without one must not count as known.
    const bool isKnown = GetImageInfo(encoded.span(), info) && info.width >= 1 && info.height >= 1;
    if (isKnown) encoded = TurnPhotoUpright(encoded, info);
    if (!encoded) {
        document.m_nLoadStatus = kErrorOutOfMemory;  // its file holds more than the document
        return missing;
    }
    // Pictures in a format that only browsers support are kept for them.
    return {document.m_ImagePool->addImage(std::move(encoded)),
            isKnown ? VxPoint(info.width, info.height) : kPlaceholderPixels, isKnown};
}

struct PictureSize {
    VxPoint shown;
    std::optional<PictureShare> share;  // of the column; none when a box within that limits it
};

// Keeps the proportions if the page gives only one side, or makes the picture narrower than it would be. It
// is never wider than the available width, unless the page says how wide it must be at least.
PictureSize SizeOf(const Node& image, VxPoint pixels) {
    Extent wanted[] = {image.width(), image.height()};
    // A percentage of a height that is not known counts as no height.
    if (wanted[1].kind == Extent::Kind::percent && image.format.boxHeight == 0) wanted[1] = {};
    const double ratio = static_cast<double>(pixels.y) / pixels.x;
    const int32_t box = std::min(image.format.boxWidth, image.format.width);
    double width = wanted[0] ? wanted[0].of(box) : pixelsToTwips(pixels.x);
    const double height = wanted[1] ? wanted[1].of(image.format.boxHeight) : width * ratio;
    // 400 x 200 pixels have a ratio of 0.5, so a height of 1500 alone gives a width of 3000.
    if (wanted[1] && !wanted[0]) width = height / ratio;
    const CssComputedValues::Length& stated = image.css.maxWidth;
    const Extent most = stated ? stated->toExtent(image.format.fontSize()) : Extent();
    const CssComputedValues::Length& leastWidth = image.css.minWidth;
    const Extent least = leastWidth ? leastWidth->toExtent(image.format.fontSize()) : Extent();
    // A fixed minimum that is not below the wanted width replaces the column as the limit, so the
    // picture may be wider than the column.
    const bool keepsWidth = least.kind == Extent::Kind::fixed && least.value >= width;
    const int32_t available = keepsWidth ? least.value : image.format.width;
    const int32_t room = most ? std::min(most.of(box), available) : available;
    const auto within = [&](int32_t limit) {
        // Only ever shrinks, both sides alike: 6000 x 3000 in a room of 4500 becomes 4500 x 2250.
        // The lower bounds prevent a division by zero and keep each side at 1 or more.
        const double scale = std::min(1.0, std::max(limit, kTwipsPerPixel) / std::max(width, 1.0));
        return VxPoint(std::max(ClampTwips(width * scale), 1), std::max(ClampTwips(height * scale), 1));
    };
    const VxPoint shown = within(room);
    if (keepsWidth) return {shown, std::nullopt};
    if (wanted[0].kind == Extent::Kind::percent) {
        // The picture can follow the column only if the percentage is of the whole column and
        // nothing else sets a limit; otherwise its size is fixed.
        const bool isOfColumn =
            box == image.format.width && !image.format.tablesOfCell && !wanted[1] && !most;
        if (!isOfColumn) return {shown, std::nullopt};
        return {shown,
                PictureShare{.full = shown, .percent = std::min(wanted[0].value, 100), .shown = shown}};
    }
    if (most.kind == Extent::Kind::percent && room < image.format.width) return {shown, std::nullopt};
    // Leaves the column out of account: a width of 6000 with a fixed maximum of 5000 in a column
    // of 4500 gives 5000 for full and 4500 for shown.
    const VxPoint full = within(most.kind == Extent::Kind::fixed ? most.value : kLongestLength);
    return {shown, PictureShare{.full = full, .shown = shown}};
}

CssBorder BorderOf(const Node& image) {
    CssBorder border;
    if (const Extent width = parseHtmlLength(image.attributes()["border"]))
        border = {BorderStyle::solid, std::min(width.of(0), image.format.width / 4)};
    // One border goes around the whole picture, so the top side of the style stands for all four.
    border.merge(image.css.borders.sides[kTop]);
    return border;
}

// The addresses in "a.png 1x, b.png 2x". They may contain commas themselves.
std::vector<std::string_view> AddressesIn(std::string_view sourceSet) {
    std::vector<std::string_view> addresses;
    bool isAddress = true;
    for (const std::string_view word : Split(sourceSet)) {
        const std::string_view address = Trimmed(word, ",");
        // An address follows a word that ended with a comma: a.png is one, '1x,' is not, b.png is
        // again. A lone comma adds nothing, and the next word is still an address.
        if (isAddress && !address.empty()) addresses.push_back(address);
        isAddress = word.ends_with(',');
    }
    return addresses;
}

// All that the page names for a picture. What a script would load late comes before its placeholder.
std::vector<std::string_view> AddressesOf(const Attributes& image) {
    constexpr const char* kLate[] = {"data-src", "data-lazy-src", "data-original"};
    std::vector<std::string_view> addresses;
    const auto add = [&](std::string_view address) {
        if (!address.empty()) addresses.push_back(address);
    };
    const std::string_view usual = image["src"];
    // An inline data address in src is taken for the placeholder of a late picture, so it is tried
    // after the late names, but still before srcset.
    const bool isPlaceholder = usual.empty() || StartsNoCase(usual, "data:");
    if (!isPlaceholder) add(usual);
    for (const char* name : kLate) add(image[name]);
    if (isPlaceholder) add(usual);
    for (const std::string_view address : AddressesIn(image["srcset"])) addresses.push_back(address);
    return addresses;
}

bool IsWithoutScript(const HtmlElement& element) {
    return element.parent && (element.parent->is(Tag::noscript) || IsWithoutScript(*element.parent));
}

// Pages have a picture that a script would load late a second time, for browsers without scripts.
bool IsShownAlready(const Node& image) {
    LastPicture& last = image.converter.lastPicture();
    const bool isWithoutScript = IsWithoutScript(image.element);
    const std::vector<std::string_view> own = AddressesOf(image.attributes());
    // Only a pair of one inside noscript and one outside counts, so the same picture twice in a
    // row in plain content is shown twice.
    const bool isSame =
        last.isWithoutScript != isWithoutScript && std::ranges::any_of(own, [&](std::string_view address) {
            return std::ranges::count(last.addresses, address) > 0;
        });
    // Replaced on each call, so this may be asked only once for an element. The addresses are
    // copied, as the views point into its attributes.
    last = {isWithoutScript, {own.begin(), own.end()}};
    return isSame;
}

// A page is often saved with only one of the pictures that it offers to screens. Null if it names none.
const HtmlImporter::HtmlImagePicture* FindPicture(const Node& image) {
    const std::vector<std::string_view> addresses = AddressesOf(image.attributes());
    const HtmlImporter::HtmlImagePicture* first = nullptr;
    for (const std::string_view address : addresses) {
        const HtmlImporter::HtmlImagePicture& picture = getOrCreateHtmlPicture(image.converter, address);
        if (picture.image) return &picture;
        // The first one stands in when none has an image, and its address is the one that is kept.
        // The pointer is held while further entries are added, so the map must not move them.
        if (!first) first = &picture;
    }
    return first;
}

bool IsAutomatic(const CssComputedValues::Length& margin) {
    return margin && margin->kind == CssLength::Kind::automatic;
}

}  // namespace

const HtmlImporter::HtmlImagePicture& getOrCreateHtmlPicture(HtmlConverter& page,
                                                             std::string_view reference) {
    HtmlImporter& importer = page.importer();
    // The location is part of the key, since the same relative reference on another page can mean
    // another file. A failed load stays in the map as well and is not tried again.
    const auto [known, isNew] =
        importer.pictures.try_emplace(page.location() + '\n' + std::string(reference));
    HtmlImporter::HtmlImagePicture& picture = known->second;
    if (isNew) {
        picture = ReadPicture(importer.document, importer.source.load(reference, page.location()));
        if (!picture.image) picture.address = Utf8ToRefString(reference);
    }
    return picture;
}

std::unique_ptr<CFrame> newPictureFrame(CWpDocument& document, const HtmlImporter::HtmlImagePicture& picture,
                                        VxPoint twips) {
    std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(document, picture.image);
    frame->m_bPictureMissing = !picture.isShown;
    frame->m_strPicturePath = picture.address;
    frame->setRect({{0, 0}, twips});
    frame->m_nInlineMode = CFrame::kInline;
    return frame;
}

void convertImageElement(const Node& image) {
    const Attributes& attributes = image.attributes();
    const HtmlImporter::HtmlImagePicture* picture = FindPicture(image);
    // An element that names no address returns before the last picture is touched, so it cannot
    // come between a picture and its noscript copy.
    if (!picture || IsShownAlready(image)) return;
    PictureSize size = SizeOf(image, picture->size);
    const bool hasSize = image.width() || image.height();
    // When the page gave no size, full stays zero, which tells the size of the placeholder from
    // one that the page asked for.
    if (!picture->isShown && !(hasSize && size.share))  // a size of ours must not be saved
        size.share = PictureShare{.full = hasSize ? size.shown : VxPoint(), .shown = size.shown};
    std::unique_ptr<CFrame> frame = newPictureFrame(image.document(), *picture, size.shown);
    if (size.share) AsPictureFrame(frame.get())->setShare(*size.share);
    frame->m_strTag = Utf8ToRefString(Trimmed(attributes["alt"]));
    SetOutline(*frame->getDrawObject(), BorderOf(image));
    TurnByStyle(*frame->getDrawObject(), image.css);
    const int32_t across = std::min(parseHtmlLength(attributes["hspace"]).of(0), image.format.width / 4);
    const int32_t down = parseHtmlLength(attributes["vspace"]).of(0);
    frame->m_rcWrapDist = {across, down, across, down};
    KeepTextAway(*frame, image.css, image.format);
    FloatAside(*frame, image.css.floatSide ? image.css.floatSide : parseAlignKeyword(attributes["align"]),
               image.css);
    fitPictureWords(image.document(), *AsPictureFrame(frame.get()), image.pen().look, image.format.width);
    // Asked behind FloatAside, as a picture set to one side is no longer inline and needs no
    // paragraph of its own.
    const bool isAlone = IsMadeBlock(image.css) && frame->isInline();
    if (isAlone) image.story.breakParagraph();
    // Must come before addFrame, since the pen that begins the paragraph brings the alignment.
    if (isAlone && IsAutomatic(image.css.margin[kLeft]) && IsAutomatic(image.css.margin[kRight]))
        image.format.paragraph.align = ParaAlign::center;
    image.story.addFrame(std::move(frame), image.pen());
    if (isAlone) image.story.breakParagraph();
}

}  // namespace kx::html
