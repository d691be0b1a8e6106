/*
 * Makes frames from VML that is held as a tree of elements. ShapeReader plays the tree back as
 * parser events, with values changed to the units of plain VML, until a child gives a shape that
 * can be finished; the frame is then made from that shape, and the text of a box is read by Story.
 * Shapes of objects are afterwards positioned by their style, while a background takes the size of
 * the page. The context must have a page, and the shape lives only as long as its ShapeReader.
 */
#include "engine/note/reader/vml_frames.h"

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/note/reader/note_reader.h"
#include "engine/ooxml/vml/frames.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/section_break.h"

namespace kx::note {

namespace {

// Values with a unit or a decimal point, such as 65536f or 0.5, fail this test and are passed on
// unchanged by the callers that test a whole value.
bool IsWholeNumber(std::string_view text) {
    return !text.empty() && text.find_first_not_of("0123456789-") == text.npos;
}

// A note has the contrast in percent instead.
std::string GainOfContrast(int32_t percent) {
    // 50 gives 1 / 0.5 = 2 and so 131072f, -50 gives 0.5 and so 32768f, and 0 gives 65536f. The
    // limit of 99 avoids a division by zero at 100.
    const double contrast = std::clamp(percent, -100, 99) / 100.0;
    return std::to_string(ToInt((contrast < 0 ? 1 + contrast : 1 / (1 - contrast)) * 65536)) + "f";
}

// Some values in notes have other units than in VML.
std::string InPlainVml(std::string_view name, std::string value) {
    // The percentage is stored times 65536: 3276800 is 50 percent, which becomes 131072f.
    if (name == "gain" && IsWholeNumber(value)) return GainOfContrast(ParseDecimal(value) / 65536);
    // Only the low byte counts, with 255 as fully opaque: 255 becomes 65536f and 51 becomes
    // 13107f.
    if (name == "opacity" && IsWholeNumber(value))
        return std::to_string(ParseDecimal(value) % 256 * 65536 / 255) + "f";
    if (name == "blacklevel" && IsWholeNumber(value)) return value + "f";
    // The unit can be dropped because ShapeReader has plain numbers read as twips.
    if (name == "strokeweight" && value.ends_with("twip")) return std::to_string(ParseDecimal(value));
    if (name != "inset") return value;
    std::string insets;
    for (std::string_view rest = value; !rest.empty();) {
        // A side that ends in a digit has no unit and gets millimetres; an empty side stays empty,
        // to keep the others in place. "1,2pt,,3" becomes "1mm,2pt,,3mm,".
        const std::string_view side = vml::TakeField(rest, ",");
        insets.append(side).append(!side.empty() && IsWholeNumber(side.substr(side.size() - 1)) ? "mm,"
                                                                                                : ",");
    }
    return insets;
}

// A text is stored as a tree, and read when its frame is created.
struct TextBoxTree {
    XmlElementNode root{"v:textbox"};
};
// The order of the bases matters: root must exist before TreeBuilder is given it.
struct TextBoxHandler : TextBoxTree, TreeBuilder {
    TextBoxHandler() : TreeBuilder(root) {}
};

// Passes a tree to the VML reader, which expects its elements as parser events.
class ShapeReader : private vml::Context, private ElementHandler {
public:
    ShapeReader(TvkDocumentReader& reader, const StoryContext& context)
        : vml::Context(reader.shapeTypes), m_reader(reader), m_context(context) {
        styleUnit = attributeUnit = LengthUnit::twip;
        showsHiddenMembers = false;
        textInsets = {113, 36, 113, 36};
    }

    // The first child with visible content.
    const vml::Shape* read(Element parent) {
        for (Element child : parent.children()) {
            replay(child, {this});
            // The result points into m_shape, so it is valid until the next read. A child that
            // gives no shape, or one that cannot be finished, is passed over.
            if (m_shape && vml::FinishShape(*this, *m_shape)) return &withDefaults(*m_shape);
        }
        return nullptr;
    }

    std::unique_ptr<CFrame> createFrame(const vml::Shape& shape, const VxRect& box) {
        return vml::CreateFrame(m_reader.frames, shape, box, [&](ElementHandler& text) {
            // The cast holds because createTextHandler makes no other kind of handler. inner()
            // counts the depth, so boxes within boxes end at the limit.
            return Story::readText(m_reader, m_context.inner(),
                                   Element(static_cast<TextBoxHandler&>(text).root)["tv:txbxContent"]);
        });
    }

private:
    void startElement(ElementEvent& event) override {
        // An element that makes no shape is skipped with all its children.
        event.skip = !(m_shape = vml::CreateShape(*this, event));
    }
    std::unique_ptr<ElementHandler> createTextHandler(const vml::Shape&) override {
        return std::make_unique<TextBoxHandler>();
    }

    void replay(Element element, ElementBinding binding) {
        // The tree of a text is read later by the note reader, so its values must stay as they are
        // in the note.
        const bool isText = dynamic_cast<TextBoxHandler*>(binding.target);
        std::vector<std::string> texts;
        for (const auto& [name, value] : element.node().attributes())
            texts.insert(texts.end(), {name, isText ? value : InPlainVml(name, value)});
        std::vector<const char*> pairs;
        // The pointers are taken only when all strings are in place, as a growing vector would
        // move them. The list holds names and values in turn and ends with a null.
        for (const std::string& text : texts) pairs.push_back(text.c_str());
        pairs.push_back(nullptr);

        ElementEvent event{binding, element.name(), XmlAttributes(pairs.data()),
                           {},      m_context.part, m_idleParser};
        binding.target->startElement(event);
        if (event.skip) return;
        // The children go to the target that event has now, which startElement may have changed,
        // for instance to the handler of a text.
        for (Element child : element.children()) replay(child, event);
        // The text is handed over as a whole after the children, so a handler cannot tell where
        // between them it stood.
        event.text = element.content();
        if (event.wantEnd) binding.target->endElement(event);
    }

    static vml::Shape& withDefaults(vml::Shape& shape) {
        constexpr int32_t kWeight = 5;
        // A stroke without a weight gets this one, here and in the members of a group at any
        // depth.
        if (!shape.stroke.weight) shape.stroke.weight = kWeight;

        for (const auto& member : shape.members) withDefaults(*member);
        return shape;
    }

    TvkDocumentReader& m_reader;
    const StoryContext& m_context;
    // An event needs a parser context, but nothing is parsed here, so its stream is empty.
    SaxReaderContext m_idleParser{std::make_shared<CMemStream>(), {}};
    std::unique_ptr<vml::Shape> m_shape;
};

void Place(const vml::Shape& shape, const CPage& page, CFrame& frame) {
    const CPageSetup& setup = page.m_Setup;
    const CSectionBreak format{page.m_Size, setup.marginLeft, setup.marginTop, setup.marginRight,
                               setup.marginBottom};
    word::FloatingAnchor anchor = vml::AnchorFromVmlStyle(shape);
    anchor.isBehindText |= shape.style.underBasic;
    word::applyAnchor({format, setup.getTextWidth(page.m_Size), false}, anchor, frame);

    // The position of a frame that is not anchored in a text. Its offsets are then relative to the page,
    // whatever base they have.
    const auto start = [](const word::AxisPlacement& axis, int32_t offset, bool isFromPage, int32_t margin) {
        using Base = word::AxisPlacement::Base;
        const bool isPlain = !axis.alignment && axis.base != Base::startArea && axis.base != Base::endArea;
        // A plain offset is taken from the style. An aligned one comes from the frame after
        // applyAnchor, and gets the margin unless it counts from the page: 300 with a margin of
        // 1440 gives 1740. WrapAdd and the limits keep extreme values in range.
        return std::clamp(isPlain ? axis.offset : WrapAdd(offset, isFromPage ? 0 : margin), -kLongestLength,
                          kLongestLength);
    };
    VxRect rect = frame.m_rcFrame;
    rect.moveTo({start(anchor.placement.horizontal, frame.m_nPosX,
                       frame.m_nHorzRelative == HorzRelative::page, setup.marginLeft),
                 start(anchor.placement.vertical, frame.m_nPosY, frame.m_nVertRelative == VertRelative::page,
                       setup.marginTop)});
    frame.moveTo(rect);
}

}  // namespace

std::unique_ptr<CFrame> buildShapeFrame(TvkDocumentReader& reader, const StoryContext& context,
                                        Element object) {
    ShapeReader shapes(reader, context);
    // A tv:pict is preferred, and tv:object is used only without one.
    const vml::Shape* shape = shapes.read(object["tv:pict"] ? object["tv:pict"] : object["tv:object"]);
    if (!shape || !shape->style.visible) return nullptr;
    const VxRect given = shape->box();
    // Only the size is kept, as Place sets the position. It is computed in 64 bits because the
    // difference of two extreme 32-bit values would overflow.
    const VxRect box = word::BoxOfSize(int64_t{given.right} - given.left, int64_t{given.bottom} - given.top);

    // A background stored by the app has no picture in the note.
    const bool isBareBackground =
        object.number("tv:insertimagetype") == static_cast<int>(ObjectRole::pageBackground) &&
        shape->kind == vml::Shape::Kind::shape && !shape->hasImage();
    std::unique_ptr<CFrame> frame = isBareBackground
                                        ? reader.frames.createPictureFrame(box, {context.part, {}}, {})
                                        : shapes.createFrame(*shape, box);
    // The shape is still needed here for its style, so shapes must outlive this call.
    Place(*shape, *context.page, *frame);
    if (shape->style.position == vml::Style::Position::inLine) frame->m_nInlineMode = CFrame::kInline;
    return frame;
}

std::unique_ptr<CFrame> makeBackgroundFrame(TvkDocumentReader& reader, const StoryContext& context,
                                            Element background) {
    ShapeReader shapes(reader, context);
    const vml::Shape* shape = shapes.read(background);
    if (!shape) return nullptr;
    // The size and position in the shape's own style are not used, and neither is its visibility.
    std::unique_ptr<CFrame> frame =
        shapes.createFrame(*shape, {0, 0, context.page->m_Size.width, context.page->m_Size.height});
    // read gives a shape without a stroke weight a default one, which must not show as a border
    // around the page.
    frame->getDrawObject()->m_Stroke.color = kNoColor;
    frame->m_bBehindText = true;
    return frame;
}

}  // namespace kx::note
