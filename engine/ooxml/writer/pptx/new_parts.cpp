#include "engine/ooxml/writer/pptx/new_parts.h"

#include "engine/common/xml_writer.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/xml_source.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx::pptx {

namespace {

using namespace drawingml;

constexpr uint32_t kFirstMasterId = 0x80000000;
const DrawingMLWriter kWriter(Vocabulary::presentation);

XmlElementNode& AddShapeTree(XmlElementNode& content) {
    return kWriter.writeGroup(content, {.id = 1}, {}, {0, 0, 0, 0}, "spTree");
}

void AddPlaceholder(XmlElementNode& tree, uint32_t id, Placeholder placeholder, const VxRect& box,
                    TextBody text = {}) {
    static const ShapeGeometry rectangle(CPresetShape::kRectangle);
    kWriter.writeShape(tree, {{.id = id, .name = u"Placeholder", .placeholder = std::move(placeholder)},
                              {.transform = Transform{box}, .geometry = rectangle},
                              std::move(text)});
}

void AddTitleAndBody(XmlElementNode& tree, VxPoint size) {
    const int32_t side = size.x / 20;
    AddPlaceholder(tree, 2, {"title"}, {side, size.y / 25, size.x - side, size.y / 5},
                   {{.anchor = Anchor::middle}});
    AddPlaceholder(tree, 3, {.type = "body", .index = 1}, {side, size.y / 4, size.x - side, size.y / 10 * 9});
}

void AddNotesBody(XmlElementNode& root, TextBody text) {
    AddPlaceholder(AddShapeTree(root.addChildElement("p:cSld")), 2, {.type = "body", .index = 1},
                   {1080, 6840, 9720, 13320}, std::move(text));
}

void AddColorMap(XmlElementNode& master) {
    XmlElementNode& map = master.addChildElement("p:clrMap");
    map.addAttribute("bg1", "lt1")
        .addAttribute("tx1", "dk1")
        .addAttribute("bg2", "lt2")
        .addAttribute("tx2", "dk2");
    for (const char* name :
         {"accent1", "accent2", "accent3", "accent4", "accent5", "accent6", "hlink", "folHlink"})
        map.addAttribute(name, name);
}

void AddTextStyles(XmlElementNode& master) {
    XmlElementNode& styles = master.addChildElement("p:txStyles");
    for (auto [name, size] : {std::pair{"p:titleStyle", 4400}, {"p:bodyStyle", 3200}, {"p:otherStyle", 1800}})
        styles.addChildElement(name)
            .addChildElement("a:lvl1pPr")
            .addChildElement("a:defRPr")
            .addIntAttribute("sz", size);
}

void AddTransition(XmlElementNode& slide, const SlideTransition& transition) {
    using Kind = SlideTransition::Kind;
    // By SlideTransition::Kind, each with the directions that it knows.
    // clang-format off
    constexpr std::pair<const char*, std::string_view> kEffects[] = {
        {"cut", ""}, {"random", ""}, {"blinds", " horz vert "}, {"checker", " horz vert "},
        {"cover", " l r u d lu ru ld rd "}, {"dissolve", ""}, {"fade", ""}, {"pull", " l r u d lu ru ld rd "},
        {"randomBar", " horz vert "}, {"strips", " lu ru ld rd "}, {"wipe", " l r u d "}, {"zoom", " in out "}, {},
        {"split", " in out "}, {}, {}, {}, {"diamond", ""}, {"plus", ""}, {"wedge", ""}, {"push", " l r u d "},
        {"comb", " horz vert "}, {"newsflash", ""}, {}, {}, {}, {"wheel", ""}, {"circle", ""}};
    constexpr const char* kDirections[] = {"", "in", "out", "d", "l", "r", "u", "ld", "lu", "rd", "ru", "horz", "vert"};
    // clang-format on
    constexpr const char* kSpeeds[] = {"slow", "med", "fast"};
    XmlElementNode& element = slide.addChildElement("p:transition");
    element.addAttribute("spd", kSpeeds[std::min<size_t>(static_cast<size_t>(transition.speed), 2)]);
    if (!transition.advancesOnClick) element.addAttribute("advClick", "0");
    if (transition.advanceTime > 0) element.addIntAttribute("advTm", transition.advanceTime);
    const auto kind = static_cast<size_t>(transition.kind);
    if (kind >= std::size(kEffects) || !kEffects[kind].first) return;

    XmlElementNode& effect = element.addChildElement("p:" + std::string(kEffects[kind].first));
    const std::string direction = kDirections[static_cast<size_t>(transition.direction)];
    if (kEffects[kind].second.find(' ' + direction + ' ') != std::string_view::npos)
        effect.addAttribute("dir", direction);
    if (transition.kind == Kind::split && transition.orientation == SlideTransition::Direction::vertical)
        effect.addAttribute("orient", "vert");
    if (transition.kind == Kind::wheel && transition.spokes > 0)
        effect.addIntAttribute("spokes", transition.spokes);
    if (transition.throughBlack && (transition.kind == Kind::cut || transition.kind == Kind::fade))
        effect.addAttribute("thruBlk", "1");
}

void WriteElement(SlidePackage& package, const std::string& name, std::string_view kind,
                  std::string_view root, const std::function<void(XmlElementNode&)>& fill) {
    WritePart(package, name, kind,
              ElementText([&](XmlElementNode& parent) { fill(parent.addChildElement(root)); }));
}

}  // namespace

void WritePart(SlidePackage& package, const std::string& name, std::string_view kind, std::string_view xml) {
    constexpr std::string_view kDeclaration =
        "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n";
    CStream& part =
        package.writer.openPart(name, OfficeContentType("presentationml." + std::string(kind) + "+xml"));
    if (xml.substr(0, kDeclaration.size()).find("<?xml") == xml.npos)
        part.write(kDeclaration.data(), kDeclaration.size());
    part.write(xml.data(), xml.size());
}

void WriteNewSlide(SlidePackage& package, const CPage& page, const std::string& name,
                   const std::string& layout) {
    package.writer.relate(name, OfficeRelationshipType("slideLayout"), layout);
    WriteElement(package, name, "slide", "p:sld", [&](XmlElementNode& slide) {
        if (!page.m_bShowsMasterFrames) slide.addAttribute("showMasterSp", "0");
        if (page.m_Slide.isHidden) slide.addAttribute("show", "0");
        SlideShapeWriter shapes(package, name);
        XmlElementNode& content = slide.addChildElement("p:cSld");
        shapes.writeBackground(content, page);
        XmlElementNode& tree = AddShapeTree(content);
        for (CFrame* frame : FramesToWrite(package.document, page)) shapes.writeFrame(tree, *frame);
        slide.addChildElement("p:clrMapOvr").addChildElement("a:masterClrMapping");
        if (page.m_Transition) AddTransition(slide, *page.m_Transition);
    });
}

void WriteNotesSlide(SlidePackage& package, const CFrame* notes, const std::string& name) {
    WriteElement(package, name, "notesSlide", "p:notes", [&](XmlElementNode& root) {
        AddNotesBody(root, notes ? SlideShapeWriter(package, name).textOf(*notes) : TextBody());
    });
}

std::string WriteNotesMaster(SlidePackage& package, const std::string& name,
                             const std::string& presentation) {
    WriteElement(package, name, "notesMaster", "p:notesMaster", [&](XmlElementNode& master) {
        AddNotesBody(master, {});
        AddColorMap(master);
    });
    WriteTheme(package.writer, name, "ppt/theme/" + package.freshPrefix + "notes.xml");
    return WithNamespaces("<p:notesMasterIdLst><p:notesMasterId r:id=\"" +
                          package.writer.relate(presentation, OfficeRelationshipType("notesMaster"), name) +
                          "\"/></p:notesMasterIdLst>");
}

std::string LayoutOfMaster(uint32_t number) {
    return "ppt/slideLayouts/slideLayout" + std::to_string(number) + ".xml";
}

std::string WriteMaster(SlidePackage& package, const CPage* page, uint32_t number,
                        const std::string& presentation) {
    CWpDocument& document = package.document;
    const std::string name = "ppt/slideMasters/slideMaster" + std::to_string(number) + ".xml";
    const std::string layout = LayoutOfMaster(number);
    const uint32_t id = kFirstMasterId + 2 * (number - 1);
    const CPage* under = page ? page->getMasterPage(&document) : nullptr;
    WriteElement(package, name, "slideMaster", "p:sldMaster", [&](XmlElementNode& master) {
        SlideShapeWriter shapes(package, name);
        shapes.takenIds.insert({2, 3});
        XmlElementNode& content = master.addChildElement("p:cSld");
        for (const CPage* layer : {page, under})
            if (layer && content.children().empty()) shapes.writeBackground(content, *layer);
        XmlElementNode& tree = AddShapeTree(content);
        for (const CPage* layer : {under && page->m_bShowsMasterFrames ? under : nullptr, page})
            for (CFrame* frame : layer ? FramesToWrite(document, *layer) : std::vector<CFrame*>())
                if (frame->m_nPlaceholderType < 0) shapes.writeFrame(tree, *frame);
        AddTitleAndBody(tree, document.m_szSlide);
        AddColorMap(master);
        master.addChildElement("p:sldLayoutIdLst")
            .addChildElement("p:sldLayoutId")
            .addIntAttribute("id", id + 1)
            .addAttribute("r:id", package.writer.relate(name, OfficeRelationshipType("slideLayout"), layout));
        AddTextStyles(master);
    });
    WriteTheme(package.writer, name, "ppt/theme/theme" + std::to_string(number) + ".xml");
    WriteElement(package, layout, "slideLayout", "p:sldLayout", [&](XmlElementNode& root) {
        AddTitleAndBody(AddShapeTree(root.addAttribute("type", "obj").addChildElement("p:cSld")),
                        document.m_szSlide);
    });
    package.writer.relate(layout, OfficeRelationshipType("slideMaster"), name);
    return "<p:sldMasterId id=\"" + std::to_string(id) + "\" r:id=\"" +
           package.writer.relate(presentation, OfficeRelationshipType("slideMaster"), name) + "\"/>";
}

}  // namespace kx::pptx
