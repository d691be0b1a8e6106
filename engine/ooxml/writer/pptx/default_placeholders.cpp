/*
 * Builds the XML text of the default placeholder shapes for slide layouts, slide masters and the
 * notes master. Layouts and masters describe their shapes as a list of Slot values, which
 * ShapesText turns into text: it numbers the shapes, scales their boxes to the slide and adds the
 * sample paragraphs. The notes master has a fixed page and calls ShapeText directly. A layout
 * leaves out whatever it inherits from the placeholder of the same type on the master, such as the
 * box, while the masters state box and geometry themselves.
 */
#include "engine/ooxml/writer/pptx/default_placeholders.h"

#include <optional>
#include <vector>

#include "engine/ooxml/writer/pptx/default_styles.h"

namespace kx::pptx {

namespace {

using enum ListStyle;

// Selects the prompt text that SampleText writes; `nothing` still gives an empty paragraph.
enum class Sample : uint8_t { title, subtitle, firstLevel, fiveLevels, date, nothing, slideNumber };

// In EMU, on a slide of kScreenSize or on the notes page.
struct Box {
    // 64 bits, because PlaceText multiplies before it divides: 8229600 * 14400 is far beyond 32
    // bits.
    int64_t x, y, width, height;
};
// In twips: 10 by 7.5 inches, which is 9144000 by 6858000 EMU.
constexpr VxPoint kScreenSize(14400, 10800);

// Without a box the shape gets no "a:xfrm" and takes its place from the master. `body` is the
// complete "a:bodyPr" element, and `role` goes into the XML as it stands.
struct Slot {
    std::string name;
    std::string_view role;  // the attributes of "p:ph"
    Sample sample;
    ListStyle style = empty;
    std::optional<Box> box = {};
    std::string body = "<a:bodyPr/>";
};

const std::string kAtTop = R"(<a:bodyPr anchor="t"/>)", kAtBottom = R"(<a:bodyPr anchor="b"/>)",
                  kVertical = R"(<a:bodyPr vert="eaVert"/>)";
// An open tag: whoever uses it adds further attributes if needed and must close it. The insets are
// 0.1 inch at the sides and 0.05 inch above and below.
const std::string kBodyStart = R"(<a:bodyPr vert="horz" lIns="91440" tIns="45720" rIns="91440" bIns="45720")";
const std::string kEndOfParagraph = R"(<a:endParaRPr lang="ko-KR" altLang="en-US"/>)";

// The placeholders of a layout except date, footer and number.
std::vector<Slot> ContentSlots(LayoutKind kind) {
    // Slides find their placeholder in the layout by "idx", so these numbers must stay unique
    // within a layout and should not change.
    constexpr std::string_view kTitle = R"(type="title")", kFirstTitle = R"(type="title" idx="0")",
                               kBody = R"(type="body" idx="1")", kPicture = R"(type="pic" idx="1")",
                               kCaption = R"(type="body" sz="half" idx="2")",
                               kVerticalBody = R"(type="body" orient="vert" idx="1")";
    // clang-format off
    switch (kind) {
        case LayoutKind::titleSlide:
            // Both boxes are centred on the slide: 2 * 685800 + 7772400 = 9144000.
            return {{"Title 1", R"(type="ctrTitle")", Sample::title, empty, Box{685800, 2130425, 7772400, 1470025}},
                    {"Subtitle 2", R"(type="subTitle" idx="1")", Sample::subtitle, subtitle,
                     Box{1371600, 3886200, 6400800, 1752600}}};
        case LayoutKind::titleAndContent:
            // Neither has a box: title and content sit where the master has them.
            return {{"Title 1", kTitle, Sample::title, absent},
                    {"Content Placeholder 2", R"(idx="1")", Sample::fiveLevels, absent}};
        case LayoutKind::sectionHeader:
            // The title stands below the text here. The text's box ends where the title's begins,
            // 2906713 + 1500187 = 4406900, and the anchors, bottom for the text and top for the
            // title, pull both to that line.
            return {{"Title 1", kTitle, Sample::title, sectionTitle, Box{722313, 4406900, 7772400, 1362075}, kAtTop},
                    {"Text Placeholder 2", kBody, Sample::firstLevel, sectionText,
                     Box{722313, 2906713, 7772400, 1500187}, kAtBottom}};
        case LayoutKind::twoContents:
            // The two halves are 152400 apart and keep the margin of 457200 on both sides; the
            // right one ends at 8686800.
            return {{"Title 1", kTitle, Sample::title},
                    {"Content Placeholder 2", R"(sz="half" idx="1")", Sample::fiveLevels, halfContent,
                     Box{457200, 1600200, 4038600, 4525963}},
                    {"Content Placeholder 3", R"(sz="half" idx="2")", Sample::fiveLevels, halfContent,
                     Box{4648200, 1600200, 4038600, 4525963}}};
        case LayoutKind::comparison:
            // Each heading ends where its content begins, 1535113 + 639762 = 2174875, and is
            // anchored at the bottom to sit right on it. The contents end at 6126163, like the
            // body of the master.
            return {{"Title 1", kFirstTitle, Sample::title, comparisonTitle},
                    {"Text Placeholder 2", kBody, Sample::firstLevel, comparisonHeading,
                     Box{457200, 1535113, 4040188, 639762}, kAtBottom},
                    {"Content Placeholder 3", R"(sz="half" idx="2")", Sample::fiveLevels, quarterContent,
                     Box{457200, 2174875, 4040188, 3951288}},
                    {"Text Placeholder 4", R"(type="body" sz="quarter" idx="3")", Sample::firstLevel,
                     comparisonHeading, Box{4645025, 1535113, 4041775, 639762}, kAtBottom},
                    {"Content Placeholder 5", R"(sz="quarter" idx="4")", Sample::fiveLevels, quarterContent,
                     Box{4645025, 2174875, 4041775, 3951288}}};
        case LayoutKind::blank:
            // No content at all; LayoutPlaceholders still adds date, footer and number.
            return {};
        case LayoutKind::contentWithCaption:
            // Title and caption form the left column, one directly below the other: 273050 +
            // 1162050 = 1435100. The caption and the content both end at 6126163.
            return {{"Title1", kFirstTitle, Sample::title, captionTitle, Box{457200, 273050, 3008313, 1162050},
                     kAtBottom},
                    {"Content Placeholder 2", kPicture, Sample::fiveLevels, captionedContent,
                     Box{3575050, 273050, 5111750, 5853113}},
                    {"Text Placeholder 3", kCaption, Sample::firstLevel, caption,
                     Box{457200, 1435100, 3008313, 4691063}}};
        case LayoutKind::pictureWithCaption:
            // From top to bottom: picture, title, caption, all of the same width. The title ends
            // where the caption begins, 4800600 + 566738 = 5367338.
            return {{"Title1", kFirstTitle, Sample::title, captionTitle, Box{1792288, 4800600, 5486400, 566738},
                     kAtBottom},
                    {"Picture PlaceHolder 2", kPicture, Sample::nothing, captionedPicture,
                     Box{1792288, 612775, 5486400, 4114800}},
                    {"Text Placeholder 3", kCaption, Sample::firstLevel, caption,
                     Box{1792288, 5367338, 5486400, 804862}}};
        case LayoutKind::verticalText:
            // Only the body is vertical; the title keeps its place and direction from the master.
            return {{"Title1", kTitle, Sample::title},
                    {"Vertical Text Placeholder 2", kVerticalBody, Sample::fiveLevels, empty, {}, kVertical}};
        case LayoutKind::verticalTitleAndText:
            // The title is a column at the right edge, from 6629400 to 8686800, with the text to
            // its left; both have the same height.
            return {{"Vertical Title1", R"(type="title" orient="vert" idx="0")", Sample::title, empty,
                     Box{6629400, 274638, 2057400, 5851525}, kVertical},
                    {"Vertical Text Placeholder 2", kVerticalBody, Sample::fiveLevels, empty,
                     Box{457200, 274638, 6019800, 5851525}, kVertical}};
        default:
            // Any other kind of layout gets just a title.
            return {{"Title1", kTitle, Sample::title}};
    }
    // clang-format on
}

// The ids of the two fields; layouts and masters each pass their own pair.
struct FieldIds {
    std::string date, slideNumber;
};

// Returns whole paragraphs. The levels are numbered from 0, and only the last of the five carries
// the properties of the paragraph's end. The words inside a field are just its stored result,
// which readers replace.
std::string SampleText(Sample sample, const FieldIds& ids) {
    const auto text = [](const std::string& words) {
        return R"(<a:rPr lang="ko-KR" altLang="en-US" dirty="0" smtClean="0"/><a:t>)" + words + "</a:t>";
    };
    const auto run = [&](const std::string& words) { return "<a:r>" + text(words) + "</a:r>"; };
    const auto field = [&](const std::string& id, const std::string& type, const std::string& words) {
        return "<a:fld id=\"" + id + "\" type=\"" + type + "\">" + text(words) + "</a:fld>";
    };
    const auto level = [&](int number, const std::string& words, const std::string& end = {}) {
        return "<a:p><a:pPr lvl=\"" + std::to_string(number) + "\"/>" + run(words) + end + "</a:p>";
    };
    const std::string first = level(0, "Click to edit Master text styles");
    if (sample == Sample::firstLevel) return first;
    if (sample == Sample::fiveLevels)
        return first + level(1, "Second level") + level(2, "Third level") + level(3, "Fourth level") +
               level(4, "Fifth level", kEndOfParagraph);
    // Empty for `nothing`, so that the paragraph consists only of its end properties.
    const std::string content = sample == Sample::title      ? run("Click to edit Master title style")
                                : sample == Sample::subtitle ? run("Click to edit Master subtitle style")
                                : sample == Sample::date ? field(ids.date, "datetimeFigureOut", "2007-07-13")
                                : sample == Sample::slideNumber ? field(ids.slideNumber, "slidenum", "‹#›")
                                                                : "";
    return "<a:p>" + content + kEndOfParagraph + "</a:p>";
}

// Stretches the box from the standard slide to `size`, each axis on its own. On a slide of 19200
// by 10800 twips, an x of 457200 becomes 457200 * 19200 / 14400 = 609600, while y stays the same.
// The default size leaves the box unchanged, as the notes page needs.
std::string PlaceText(const std::optional<Box>& box, VxPoint size = kScreenSize) {
    if (!box) return {};
    const auto x = [&](int64_t length) { return std::to_string(length * size.x / kScreenSize.x); };
    const auto y = [&](int64_t length) { return std::to_string(length * size.y / kScreenSize.y); };
    return "<a:xfrm><a:off x=\"" + x(box->x) + "\" y=\"" + y(box->y) + "\"/><a:ext cx=\"" + x(box->width) +
           "\" cy=\"" + y(box->height) + "\"/></a:xfrm>";
}

const std::string kRectangle = R"(<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>)";

// Joins the pieces without escaping them, so they must be valid XML already. `locks` follows an
// attribute directly and must begin with a space if it is not empty. Sample and box of the slot
// are not read here: the caller passes their text in `paragraphs` and `properties`.
std::string ShapeText(int id, const Slot& slot, const std::string& locks, const std::string& properties,
                      const std::string& paragraphs) {
    return "<p:sp><p:nvSpPr><p:cNvPr id=\"" + std::to_string(id) + "\" name=\"" + slot.name +
           "\"/><p:cNvSpPr><a:spLocks noGrp=\"1\"" + locks + "/></p:cNvSpPr><p:nvPr><p:ph " +
           std::string(slot.role) + "/></p:nvPr></p:nvSpPr><p:spPr>" + properties + "</p:spPr><p:txBody>" +
           slot.body + ListStyleText(slot.style) + paragraphs + "</p:txBody></p:sp>";
}

std::string ShapesText(const std::vector<Slot>& slots, VxPoint size, const std::string& geometry,
                       const FieldIds& ids) {
    std::string shapes;
    // The ids begin at 2, which leaves 1 for the shape tree around them. They are unique only
    // among the shapes returned here.
    for (int id = 1; const Slot& slot : slots)
        shapes +=
            ShapeText(++id, slot, "", PlaceText(slot.box, size) + geometry, SampleText(slot.sample, ids));
    return shapes;
}

}  // namespace

std::string LayoutPlaceholders(LayoutKind kind, VxPoint slideSize) {
    std::vector<Slot> slots = ContentSlots(kind);
    const ListStyle style = kind == LayoutKind::titleAndContent || kind == LayoutKind::blank ? absent : empty;
    // The indices 10 to 12 keep clear of the content placeholders, which use 0 to 4. Without
    // boxes, all three take their places from the master.
    for (Slot slot : {Slot{"Date Placeholder ", R"(type="dt" sz="half" idx="10")", Sample::date, style},
                      {"Footer Placeholder ", R"(type="ftr" sz="quarter" idx="11")", Sample::nothing, style},
                      {"Slide Number Placeholder ", R"(type="sldNum" sz="quarter" idx="12")",
                       Sample::slideNumber, style}}) {
        // The name goes on counting after the content: with two content slots, the date is number
        // 3, the footer 4 and the slide number 5.
        slot.name += std::to_string(slots.size() + 1);
        slots.push_back(std::move(slot));
    }
    return ShapesText(slots, slideSize, "",
                      {"{4E2A0640-D55D-49AB-BE71-95CE015E007B}", "{0A2ECFA0-BEA7-45D1-BB8F-060EF80CCB2E}"});
}

std::string MasterPlaceholders(VxPoint slideSize, const std::set<PlaceholderType>& existing) {
    // `start` and `centred` are still open tags. `fitted` closes them with an autofit inside, for
    // title and body; the other three are closed with "/>".
    const std::string start = kBodyStart + R"( rtlCol="0")", centred = start + R"( anchor="ctr")",
                      fitted = "><a:normAutofit/></a:bodyPr>";
    // clang-format off
    const std::pair<PlaceholderType, Slot> all[] = {
        {PlaceholderType::title,
         {"Title 1", R"(type="title")", Sample::title, empty, Box{457200, 274638, 8229600, 1143000}, centred + fitted}},
        {PlaceholderType::body,
         {"Text Placeholder 2", R"(type="body" idx="1")", Sample::fiveLevels, empty,
          Box{457200, 1600200, 8229600, 4525963}, start + fitted}},
        {PlaceholderType::date,
         {"Date Placeholder 3", R"(type="dt" sz="half" idx="2")", Sample::date, date,
          Box{457200, 6356350, 2133600, 365125}, centred + "/>"}},
        {PlaceholderType::footer,
         {"Footer Placeholder 4", R"(type="ftr" sz="quarter" idx="3")", Sample::nothing, footer,
          Box{3124200, 6356350, 2895600, 365125}, centred + "/>"}},
        {PlaceholderType::slideNumber,
         {"Slide Number Placeholder 5", R"(type="sldNum" sz="quarter" idx="4")", Sample::slideNumber, slideNumber,
          Box{6553200, 6356350, 2133600, 365125}, centred + "/>"}}};
    // clang-format on
    std::vector<Slot> slots;
    // Adds only the types that the master lacks. Their names keep their fixed numbers, even if
    // some are skipped.
    for (const auto& [type, slot] : all) {
        if (!existing.contains(type)) slots.push_back(slot);
    }
    // The geometry is written here because layouts leave it out and inherit it.
    return ShapesText(slots, slideSize, kRectangle,
                      {"{5C1A2B81-1DA3-497E-83CD-70D401AD2C06}", "{9CD56DC7-0AF8-4C3E-9120-C82FF52A6C0B}"});
}

// The boxes are for an upright page of 6858000 by 9144000 EMU and are not scaled. The slide image
// is 4572000 by 3429000, the same 4:3 as kScreenSize. Each placeholder gets one empty,
// left-aligned paragraph with a default size of 12 points.
std::string NotesMasterPlaceholders() {
    const struct {
        const char* name;
        std::string_view role;
        Box box;
    } slots[] = {
        {"Header PlaceHolder 1", R"(type="hdr" sz="quarter")", {0, 0, 2971800, 457200}},
        {"Date Placeholder 2", R"(type="dt" idx="1")", {3884613, 0, 2971800, 457200}},
        {"Slide Image Placeholder 3", R"(type="sldImg" idx="2")", {1143000, 685800, 4572000, 3429000}},
        {"Notes Placeholder 4", R"(type="body" sz="quarter" idx="3")", {685800, 4343400, 5486400, 4114800}},
        {"Footer Placeholder 5", R"(type="ftr" sz="quarter" idx="4")", {0, 8685213, 2971800, 457200}},
        {"Slide Number Placeholder6",
         R"(type="sldNum" sz="quarter" idx="5")",
         {3884613, 8685213, 2971800, 457200}}};
    std::string shapes;
    for (int id = 1; const auto& [name, role, box] : slots)
        shapes +=
            ShapeText(++id, {name, role, Sample::nothing, empty, box, kBodyStart + "/>"},
                      R"( noChangeArrowheads="1")", PlaceText(box) + kRectangle,
                      R"(<a:p><a:pPr algn="l"><a:defRPr sz="1200"/></a:pPr>)" + kEndOfParagraph + "</a:p>");
    return shapes;
}

}  // namespace kx::pptx
