/*
 * Builds the XML of a new slide or notes page as a string, writes it as a part and then flushes
 * the relationships that its shapes name. The frames of a slide are written before its timing,
 * since the build steps refer to shapes by the ids that the writer has for them. Fixed or returned
 * ids are reserved first, so that those for pictures and links cannot collide with them.
 */
#include "engine/ooxml/writer/pptx/slide_parts.h"

#include "engine/ooxml/writer/pptx/timing.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/model/page.h"

namespace kx::pptx {

namespace {

// writeSlidePart keeps this id free if the page has a notes frame, and writeNotesPart later uses
// it for the link from the slide, so both must agree on it.
const std::string kNotesLinkId = "rId2";

constexpr std::string_view kSlideImagePlaceholder =
    R"(<p:sp><p:nvSpPr><p:cNvPr id="2" name="Slide Object rect 1"/><p:cNvSpPr>)"
    R"(<a:spLocks noGrp="1" noRot="1" noChangeArrowheads="1"/></p:cNvSpPr>)"
    R"(<p:nvPr><p:ph type="sldImg"/></p:nvPr></p:nvSpPr><p:spPr/></p:sp>)";

std::vector<BuildStep> StepsOfShapes(const CPage& page, const SlideShapeWriter& shapes) {
    std::vector<BuildStep> steps;
    for (const BuildStep& step : page.m_BuildSteps)
        if (const auto id = shapes.idOfFrame.find(step.objectId);
            id != shapes.idOfFrame.end() && step.effect != BuildStep::Effect::none)
            steps.push_back({static_cast<int32_t>(id->second), step.effect, step.paragraphs});
    return steps;
}

}  // namespace

void writeSlidePart(SlidePackage& package, const CPage& page, const std::string& name,
                    SlideShapeWriter::Layout layout) {
    PartRelations relations(
        package, std::set<std::string>{kLayoutLinkId, page.getPlaceholderFrame() ? kNotesLinkId : ""});
    SlideShapeWriter shapes(relations, layout);
    shapes.hasPlainSymbols = true;
    const std::string background = shapes.writeBackgroundFill(ppt::FindBackground(&page));
    std::string tree;
    for (CFrame* frame : ppt::FramesOfPage(package.document, page)) tree += shapes.writeNewFrame(*frame);

    std::string slide = "<p:sld";
    if (!page.m_bShowsMasterFrames) slide += " showMasterSp=\"0\"";
    if (page.m_Slide.isHidden) slide += " show=\"0\"";
    // The schema of "p:sld" is a sequence: cSld, clrMapOvr, transition, timing. In another order
    // the slide would be invalid.
    slide.append("><p:cSld>" + background + ShapeTreeText(tree) + "</p:cSld>").append(kColourMapOverride);
    if (page.m_Transition) slide += TransitionText(*page.m_Transition);
    slide += TimingText(StepsOfShapes(page, shapes)) + "</p:sld>";
    package.writePart(name, "slide", slide);
    relations.flushMedia(name, slide);
}

// The frame is in EMU, 914400 to an inch: the body starts 1 inch from the left and is 5.5 inches
// wide. `text` goes in as it is, so it must already be a complete element.
std::string NotesBodyText(uint32_t id, std::string_view text) {
    return R"(<p:sp><p:nvSpPr><p:cNvPr id=")" + std::to_string(id) +
           R"(" name="Rect 3"/><p:cNvSpPr><a:spLocks noGrp="1" noChangeArrowheads="1"/></p:cNvSpPr>)"
           R"(<p:nvPr><p:ph type="body" idx="1"/></p:nvPr></p:nvSpPr><p:spPr><a:xfrm>)"
           R"(<a:off x="914400" y="4330700"/><a:ext cx="5029200" cy="4103688"/></a:xfrm>)"
           R"(<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr>)" +
           std::string(text) + "</p:sp>";
}

void writeNotesPart(SlidePackage& package, const CFrame& notes, const std::string& slide,
                    const std::string& notesMaster) {
    constexpr uint32_t kBodyId = 3;
    const std::string name = package.newPartName("ppt/notesSlides/notesSlide");
    package.relate(slide, "notesSlide", name, kNotesLinkId);
    // The links to the master and the slide are added at once instead of waiting for the flush,
    // and the ids that come back are reserved against those for the text.
    PartRelations relations(package, std::set{package.relate(name, "notesMaster", notesMaster),
                                              package.relate(name, "slide", slide)});
    const std::string shapes = std::string(kSlideImagePlaceholder) +
                               NotesBodyText(kBodyId, SlideShapeWriter(relations).writeTextBody(&notes));
    package.writePart(name, "notesSlide",
                      "<p:notes><p:cSld>" + ShapeTreeText(shapes) + "</p:cSld>" +
                          std::string(kColourMapOverride) + "</p:notes>");
    relations.flushMedia(name, shapes);
}

}  // namespace kx::pptx
