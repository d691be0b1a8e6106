/*
 * Brings the XML of an existing slide up to date with its page and keeps the source text where
 * nothing has changed. The constructor does the work: first the shapes, then the settings in the
 * resulting m_slide, then the notes. Changes are found by comparing the page with a SlideAsRead,
 * for background and notes by writing both states and comparing the XML. Changed diagram drawings,
 * form controls and notes go to otherParts. unusedLinks relies on m_slide and needsNewNotes, which
 * are final after construction.
 */
#include "engine/ooxml/writer/pptx/slide_rewriter.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/common/errors.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/pptx_reader/loader.h"
#include "engine/ooxml/writer/diagram_drawing.h"
#include "engine/ooxml/writer/pptx/form_controls.h"
#include "engine/ooxml/writer/pptx/shape_rewriter.h"
#include "engine/ooxml/writer/pptx/slide_parts.h"
#include "engine/ppt/display/text_fit.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/page.h"

namespace kx::pptx {

namespace {

// Finds the same body as the reader.
XmlSource FindNotesBody(XmlSource tree, const CFrame* asRead) {
    // Without a frame from reading there is nothing to match, so the result is empty and the
    // caller adds a new body.
    for (const XmlSource& shape : asRead ? tree.children("sp") : std::vector<XmlSource>()) {
        const XmlSource identity = shape.child("nvSpPr");
        if (identity.child("nvPr").child("ph") && identity.child("cNvPr").number("id") == asRead->m_nShapeId)
            return shape;
    }
    return {};
}

std::set<std::string> DrawingLinksOf(OpcPackage& package, const std::string& slide,
                                     const std::string& dataId) try {
    const std::vector<std::string> links = FindDiagramDrawings(package, slide, dataId);
    return {links.begin(), links.end()};
} catch (const DamagedData&) {
    NoteCaughtError("diagram");
    // If this diagram is deleted, an empty set means that none of its drawing links is given up on
    // its account.
    return {};
}

std::string WithNotesBody(XmlSource tree, const std::string& text) {
    // The new shape gets the highest id plus one: with 1, 2 and 5 in use it is 6. The extLst is
    // taken out and put back behind the new shape, because the schema has it last in the tree.
    int64_t lastId = 1;
    for (const XmlSource& each : tree.descendants("cNvPr")) lastId = std::max(lastId, each.number("id"));
    const XmlSource extensions = tree.child("extLst");
    return tree.withContent(Replaced(tree.content(), extensions.text, "") +
                            NotesBodyText(static_cast<uint32_t>(lastId + 1), text) +
                            std::string(extensions.text));
}

}  // namespace

SlidePartRewriter::SlidePartRewriter(SlidePackage& package, OpcPackage& source, std::string part, CPage& page)
    : m_source(source),
      m_part(std::move(part)),
      m_page(page),
      m_relations(package, source.relationshipsOf(m_part)),
      m_original(ReadXmlPart(source, m_part)) {
    // This leaves the constructor, so the caller gets no rewriter and must be ready for
    // DamagedData.
    if (ppt::GetSlideFilter(package.document)->isCut(page))
        throw DamagedData("a slide that was read in part");
    const ppt::SlideAsRead asRead(package.document, page);
    m_slide = rewriteShapes(asRead);
    rewriteSettings(asRead);
    try {
        rewriteNotesSlide(asRead.notes.get());
    } catch (const DamagedData&) {
        // Damaged notes do not cost the slide: its shapes and settings are done by now, and
        // needsNewNotes makes unusedLinks give up the old notes relationship.
        NoteCaughtError("notes");
        needsNewNotes = true;
    }
}

std::string SlidePartRewriter::rewriteShapes(const ppt::SlideAsRead& asRead) {
    const std::string source = ShapesOfSlide(m_original);
    if (source.empty()) throw DamagedData("a slide without shapes");
    const XmlSource tree{source};
    const std::vector<CFrame*> before = asRead.frames();
    ShapeRewriter shapes(m_relations, tree, before);
    shapes.texts = asRead.texts;
    shapes.readAgain = [this](const std::string& shape) { return readAgain(shape); };
    const std::string rewritten = shapes.rewrite(ppt::FramesOfPage(m_relations.document(), m_page));
    const auto isSame = [](XmlSource one, XmlSource other) { return one.text == other.text; };
    // If all children have the same text, the original is returned with its timing as it was, and
    // diagrams and controls are left alone.
    if (std::ranges::equal(tree.children(), XmlSource{rewritten}.children(), isSame)) return m_original;

    for (const auto& [dataId, scaleX, scaleY] : shapes.resizedDiagrams)
        for (DiagramDrawing& drawing : ScaledDiagramDrawings(m_source, m_part, dataId, scaleX, scaleY))
            otherParts[drawing.part] = std::move(drawing.text);
    const std::string slide = WithShapesOfSlide(m_original, {rewritten});
    rewriteControls(tree, {rewritten});
    // The timing comes last because shapes.timing has its changes only after shapes.rewrite. Just
    // the text of the root is replaced, so what stands before it in the part is kept.
    const XmlSource root = XmlSource::RootOf(slide);
    return Replaced(slide, root.text, root.withDescendants("timing", [&](XmlSource timing) {
        return shapes.timing.rewrite(timing);
    }));
}

void SlidePartRewriter::rewriteControls(XmlSource before, XmlSource now) try {
    const std::string part = m_source.findPart(m_part, {{"vmlDrawing"}});
    if (part.empty()) return;
    const std::string drawing = ReadXmlPart(m_source, part);
    if (std::string changed = WithControlsOf(drawing, before, now); changed != drawing)
        otherParts[part] = std::move(changed);
} catch (const DamagedData&) {
    NoteCaughtError("form controls");
}

// By way of a slide that has only this shape.
std::string SlidePartRewriter::readAgain(const std::string& shape) {
    CWpDocument& document = m_relations.document();
    ppt::SlideFilter& filter = *ppt::GetSlideFilter(document);
    auto* loader = dynamic_cast<PptxLoader*>(&filter.loader());
    if (!loader) return {};
    const XmlSource tree = XmlSource::RootOf(m_original).child("cSld").child("spTree");
    // The two property elements of the group must come first in a tree, so they are kept, and the
    // one shape takes the place of everything else.
    const std::string alone = tree.withContent(std::string(tree.child("nvGrpSpPr").text) +
                                               std::string(tree.child("grpSpPr").text) + shape);
    ppt::SlideRecord slide =
        loader->loadSlide(m_page.m_Slide.sourceSlide, WithShapesOfSlide(m_original, {alone}));
    ppt::FitTexts(slide.shapes, loader->slideSize().y);
    if (slide.shapes.size() != 1) return {};

    const auto* master = filter.findMaster(document, slide.masterKey);
    const ppt::ShapeFillFormat background =
        slide.background.value_or(master ? master->background : ppt::PlainBackground());
    ppt::FrameConverter converter(document, m_page, background);
    std::vector<std::unique_ptr<CFrame>> frames;
    converter.ConvertShapeToFrame(slide.shapes[0], frames);
    const std::string text = frames.size() == 1 ? SlideShapeWriter(m_relations).writeFrame(*frames[0]) : "";
    // The conversion can add fields to the live document, although the frame serves only for
    // comparison. They are removed after the frame is written, also if the text is empty.
    for (const int32_t field : converter.text.fieldIds) document.m_FieldList->removeById(field);
    return text;
}

void SlidePartRewriter::rewriteSettings(const ppt::SlideAsRead& asRead) {
    const XmlSource source = XmlSource::RootOf(m_slide);
    std::string root(source.text);
    SlideShapeWriter writer(m_relations);
    const std::string background = writer.writeBackgroundFill(ppt::FindBackground(&m_page));
    if (background != writer.writeBackgroundFill(asRead.background.get()))
        root = WithChild({root}, "cSld", WithChild(source.child("cSld"), "bg", background));
    // The two flags differ here, so the old hidden flag is the new value of "show": a slide that
    // was hidden and no longer is gets 1.
    if (m_page.m_Slide.isHidden != asRead.isHidden)
        root = XmlSource{root}.withNumber("show", asRead.isHidden);
    if (m_page.m_Transition != asRead.transition) {
        // Newer effects have a fallback for older programs.
        root = XmlSource{root}.withChildren([](XmlSource child) {
            // An element whose fallback has a transition is removed whole. If it stayed, newer
            // programs could still play the old effect from its other branch.
            return std::string(child.child("Fallback").child("transition") ? "" : child.text);
        });
        root =
            WithChild({root}, "transition", m_page.m_Transition ? TransitionText(*m_page.m_Transition) : "");
    }
    m_slide = Replaced(m_slide, source.text, root);
}

// The app has notes as plain text, so the formats of the file are kept.
void SlidePartRewriter::rewriteNotesSlide(const CFrame* asRead) {
    const CFrame* notes = m_page.getPlaceholderFrame();
    if (!notes) return;
    const std::string part = m_source.findPart(m_part, {{"notesSlide"}});
    needsNewNotes = part.empty();
    SlideShapeWriter writer(m_relations);
    const std::string before = writer.writeTextBody(asRead), after = writer.writeTextBody(notes);
    if (needsNewNotes || before == after) return;

    const std::string source = ReadXmlPart(m_source, part);
    const XmlSource tree = XmlSource::RootOf(source).child("cSld").child("spTree");
    if (!tree) throw DamagedData("notes without shapes");
    const XmlSource body = FindNotesBody(tree, asRead);
    const std::string text =
        RewriteText(body.child("txBody"), {{before}, {after}}, TextChanges::charactersOnly).body;
    otherParts[part] = WithNamespaces(body ? Replaced(source, body.text, WithChild(body, "txBody", text))
                                           : Replaced(source, tree.text, WithNotesBody(tree, text)));
}

std::set<std::string> SlidePartRewriter::unusedLinks() const {
    std::set<std::string> ids;
    for (const OpcRelationship& link : m_source.relationshipsOf(m_part).all()) {
        // A relationship that the original XML did not name is kept, as its absence from the new
        // XML proves nothing. The layout is kept in any case, and the notes link goes only if new
        // notes are needed.
        const bool isLayout = link.hasType(OfficeRelationshipType("slideLayout"));
        if (link.hasType(OfficeRelationshipType("notesSlide"))
                ? needsNewNotes
                : !isLayout && NamesRelationship(m_original, link.id) && !NamesRelationship(m_slide, link.id))
            ids.insert(link.id);
    }
    // The drawing of a diagram has its words once more.
    std::set<std::string> ofDeleted, ofOthers;
    for (const OpcRelationship& link : m_source.relationshipsOf(m_part).all())
        if (link.hasType(OfficeRelationshipType("diagramData")))
            (ids.contains(link.id) ? ofDeleted : ofOthers).merge(DrawingLinksOf(m_source, m_part, link.id));
    // A drawing goes only if no remaining diagram uses it: with rId5 and rId6 for deleted diagrams
    // and rId6 also for one that stays, just rId5 is added. set_difference needs sorted ranges,
    // which std::set provides.
    std::ranges::set_difference(ofDeleted, ofOthers, std::inserter(ids, ids.end()));
    return ids;
}

}  // namespace kx::pptx
