/*
 * Writes pages framed by other pages, and embedded objects, as frames in the story. An accepted
 * page gets an HtmlConverter of its own and fills a text box; one that is refused becomes a
 * placeholder. Nesting is held in check by shared state: the importer has the count of framed
 * pages and the list of those being written, and the format carries the depth. WriteFrames splits
 * the area of a frameset and calls itself for nested sets, while objects try a picture, then their
 * substitute content, then the placeholder.
 */
#include "engine/html/convert/frames.h"

#include "engine/html/convert/boxes.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/parse/element_builder.h"
#include "engine/html/text/ascii.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::html {

namespace {

constexpr CssBorder kFrameBorder{BorderStyle::solid, 30, 0x808080};
constexpr int32_t kFrameInset = 120;

std::unique_ptr<CFrame> CreatePlaceholder(const Node& node, const HtmlElement& element, VxPoint size) {
    std::unique_ptr<CFrame> frame = CreateFrame(node.document(), FrameType::embedded, size);
    // Source, tag name and attributes go into the frame, so the document keeps what the page said
    // about the object.
    frame->setEmbedded(
        std::make_unique<CEmbeddedFrameData>(CEmbeddedFrameData{.source = element.text,
                                                                .name = std::string(NameOf(element.tag)),
                                                                .parameters = element.attributes.pairs()}));
    SetOutline(*frame->getDrawObject(), kFrameBorder);
    return frame;
}

// The page that a frame refers to, or that its "srcdoc" contains.
std::optional<Resource> loadFrameSource(const Node& node, const HtmlElement& frame) {
    constexpr size_t kMostPages = 64;
    HtmlImporter& importer = node.converter.importer();
    // The count belongs to the importer and so covers all nesting levels together, while the depth
    // bounds a single chain of frames within frames.
    if (importer.framedPageCount == kMostPages || node.format.depth >= int32_t{HtmlElement::kDeepest})
        return std::nullopt;
    const std::string& base = node.converter.location();
    const bool isContained = frame.attributes.has("srcdoc");
    std::optional<Resource> page = isContained
                                       ? Resource{base, std::string(frame.attributes["srcdoc"]), "utf-8"}
                                       : importer.source.loadFramedPage(frame.attributes["src"], base);
    if (!page || page->bytes.empty()) return std::nullopt;
    // A contained page has the location of its parent, which is in openPages when the parent is
    // framed itself, so this test would refuse it without cause.
    if (!isContained && std::ranges::count(importer.openPages, page->location)) return std::nullopt;
    ++importer.framedPageCount;
    return page;
}

std::unique_ptr<CFrame> CreateFramedPage(const Node& node, const HtmlElement& element, VxPoint size) {
    const std::optional<Resource> page = loadFrameSource(node, element);
    if (!page) return CreatePlaceholder(node, element, size);

    HtmlImporter& importer = node.converter.importer();
    const auto converter = std::make_unique<HtmlConverter>(importer, *page);
    const auto format = std::make_unique<Format>(CCharAttr(), size.x - kFrameInset);
    // The new format would otherwise not know the depth of this node, and loadFrameSource could
    // not stop nested frames.
    format->depth = node.format.depth;
    converter->enterBody(*format);
    // Must enclose writeFrameText, since nested frames are loaded during that call and compare
    // their location with this list.
    importer.openPages.push_back(page->location);
    std::unique_ptr<CFrame> box = CreateTextBox(
        importer.document, size, converter->writeFrameText(converter->root(), *format, Story::Gaps::kept));
    importer.openPages.pop_back();

    box->m_rcTextInset = {kFrameInset, kFrameInset, 0, 0};
    if (element.attributes["frameborder"] != "0") SetOutline(*box->m_pShapeAttr, kFrameBorder);
    SetFill(*box->m_pShapeAttr, converter->backgroundColor());
    return box;
}

// "20%,*,100". Entries with a star share the remaining size, and one of 0 hides its frame.
std::vector<int32_t> parseSizes(std::string_view list, int32_t whole) {
    constexpr size_t kMostSizes = 10;
    std::vector<std::optional<int32_t>> stated;
    for (std::string_view item : Split(list, ",")) {
        if (stated.size() == kMostSizes) break;
        const Extent extent = item.ends_with('*') ? Extent() : parseHtmlLength(item);
        // An entry of 0 must count as stated. If it had no extent, it would pass for a star and
        // get a share of the rest.
        const bool isHidden = !item.ends_with('*') && ParseCount(item) == 0;
        stated.push_back(extent || isHidden ? std::optional(extent.of(isHidden ? 0 : whole)) : std::nullopt);
    }
    int32_t left = whole, stars = 0;
    for (const std::optional<int32_t>& size : stated) {
        left -= size.value_or(0);
        stars += !size;
    }
    std::vector<int32_t> sizes;
    // For "20%,*,*" of 10000 the stated 2000 leaves 8000, so each star gets 4000. The division
    // runs only for an entry without a size, so there is at least one star by then. If the stated
    // sizes exceed the whole, the stars get 0.
    for (const std::optional<int32_t>& size : stated)
        sizes.push_back(std::min(size ? *size : std::max(left, 0) / stars, whole));
    return sizes;
}

// The frames of a row are side by side in one paragraph.
void WriteFrames(const Node& node, const HtmlElement& set, VxPoint area) {
    constexpr int32_t kSmallest = 360, kRoomForBorders = 2 * *kFrameBorder.width;
    const std::string_view columns = Trimmed(set.attributes["cols"]);
    const bool hasColumns = !columns.empty() && columns != "*";
    const std::vector<int32_t> sizes =
        parseSizes(hasColumns ? columns : set.attributes["rows"], hasColumns ? area.x : area.y);
    size_t index = 0;
    for (const std::unique_ptr<HtmlElement>& child : set.children) {
        if (!child->is(Tag::frame) && !child->is(Tag::frameset)) continue;
        VxPoint slice = area;
        if (index < sizes.size()) (hasColumns ? slice.x : slice.y) = sizes[index++];
        // The index has already moved on, so a hidden frame does not shift the sizes of those
        // behind it. Its page is not loaded either.
        if (slice.x == 0 || slice.y == 0) continue;
        if (child->is(Tag::frameset)) {
            WriteFrames(node, *child, slice);
        } else {
            // Takes 60 off for two borders, so a slice 5000 wide gives a frame of 4940. The height
            // gets no such deduction.
            const VxPoint size(std::max(slice.x - kRoomForBorders, kSmallest), std::max(slice.y, kSmallest));
            std::unique_ptr<CFrame> frame = CreateFramedPage(node, *child, size);
            node.story.addFrame(std::move(frame), node.pen());
        }
        // This also ends the paragraph of a nested set of columns, so the next row starts below
        // it.
        if (!hasColumns) node.story.breakParagraph();
    }
}

// The width is cut to the room, which is at least one pixel. The height has no upper limit here
// and refers to the usual height.
VxPoint SizeOf(const Node& node, VxPoint usualPixels) {
    const int32_t room = std::max(node.format.width, kTwipsPerPixel);
    const Extent width = node.width(), height = node.height();
    return {std::min(width ? width.of(room) : pixelsToTwips(usualPixels.x), room),
            height.of(pixelsToTwips(usualPixels.y))};
}

}  // namespace

void ConvertFrameSet(const Node& set) {
    constexpr int32_t kSheetHeight = 16499;
    set.format.paragraph.vertAlign = VertAlign::top;
    WriteFrames(set, set.element, {set.format.width, kSheetHeight});
}

// One for browsers without scripts has what the page shows elsewhere, or counts its readers.
static bool IsWithoutScript(const HtmlElement& element) {
    // Walks up through all ancestors, as the frame can be at any depth within noscript.
    return element.parent && (element.parent->is(Tag::noscript) || IsWithoutScript(*element.parent));
}

void ConvertIFrame(const Node& node) {
    if (node.attributes()["src"] == "about:blank" || IsWithoutScript(node.element)) return;
    std::unique_ptr<CFrame> frame = CreateFramedPage(node, node.element, SizeOf(node, {300, 150}));
    node.story.addFrame(std::move(frame), node.pen());
}

static bool IsSeen(const HtmlElement& element) {
    return element.is(Tag::img) || !Trimmed(element.text).empty() ||
           std::ranges::any_of(element.children, [](const auto& child) { return IsSeen(*child); });
}

// Returns false if the object is no picture.
static bool WriteAsPicture(const Node& object) {
    const std::string_view address = object.attributes()[object.element.is(Tag::embed) ? "src" : "data"];
    if (address.empty() || !getOrCreateHtmlPicture(object.converter, address).isShown) return false;
    HtmlElement picture;
    picture.tag = Tag::img;
    picture.attributes.storeAttributeValue("src", std::string(address));
    // Copies just what is present, so a missing attribute stays missing instead of becoming an
    // empty one.
    for (const char* name : {"width", "height", "align"})
        if (object.attributes().has(name))
            picture.attributes.storeAttributeValue(name, std::string(object.attributes()[name]));
    convertImageElement({object.converter, object.story, picture, object.css, object.format});
    return true;
}

// Returns false if the page has nothing for those that lack the object's program.
static bool WriteSubstitute(const Node& object) {
    // The text holds the markup inside the object, which is parsed only here. That markup can
    // contain objects with substitutes of their own, so the depth is checked first.
    if (object.element.text.empty() || object.format.depth >= int32_t{HtmlElement::kDeepest}) return false;
    const std::unique_ptr<HtmlDocumentElement> substitute = importHtml(object.element.text);
    if (!IsSeen(*substitute)) return false;
    object.converter.writeChildren(*substitute, object.story, object.format);
    return true;
}

void ConvertEmbeddedObject(const Node& object) {
    const VxPoint usual = object.element.tag == Tag::embed ? VxPoint(16, 16) : VxPoint(100, 50);
    // Both return false before anything is written, so the next choice starts with an unchanged
    // story.
    if (WriteAsPicture(object) || WriteSubstitute(object)) return;
    object.story.addFrame(CreatePlaceholder(object, object.element, SizeOf(object, usual)), object.pen());
}

}  // namespace kx::html
