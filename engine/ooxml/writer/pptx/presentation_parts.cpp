/*
 * Writes the parts that a presentation has once: view and presentation properties, table styles,
 * the notes master with its theme, and the main part. The methods share the package and the name
 * of the main part, to which the smaller parts are related. Since writeNotesMaster returns a list
 * element with a relationship id in it, it has to run before writePresentation, which takes the
 * finished lists. The free functions give list entries, slide sizes and themes as text or parts
 * without that state.
 */
#include "engine/ooxml/writer/pptx/presentation_parts.h"

#include <algorithm>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/default_placeholders.h"
#include "engine/ooxml/writer/pptx/default_styles.h"
#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/save/slide_frames.h"

namespace kx::pptx {

// Whatever does not come out of PartKey as potx counts as an ordinary presentation, even a path
// without an extension.
std::string_view MainPartKind(std::string_view path) {
    return PartKey(getExtension(path)) == "potx" ? "template.main" : "presentation.main";
}

std::string IdListEntry(std::string_view element, uint32_t id, const std::string& relationId) {
    return '<' + std::string(element) + " id=\"" + std::to_string(id) + "\" r:id=\"" + relationId + "\"/>";
}

// The limits are 1 and 56 inches at 1440 twips to the inch, which is the range that the schema
// allows for a slide. Each side is limited by itself, so 1000 by 14400 twips becomes 1440 by 14400
// and changes its proportions.
std::string SlideSizeText(VxPoint size) {
    constexpr int32_t kShortest = 1440, kLongest = 80640;
    constexpr VxPoint kScreen{14400, 10800},
        kNewScreen{14425, 10819};  // that of a new slide is a little larger
    // So 14425 by 10819 twips is written as exactly 10 by 7.5 inches, and also gets the type for
    // 4:3 screens below.
    if (size == kNewScreen) size = kScreen;
    const auto side = [&](int32_t twips) {
        return std::to_string(drawingml::ToEmu(std::clamp(twips, kShortest, kLongest)));
    };
    return "<p:sldSz cx=\"" + side(size.x) + "\" cy=\"" + side(size.y) +
           (size == kScreen ? "\" type=\"screen4x3\"/>" : "\"/>");
}

// Colours and slots correspond by index, so there may be no more colours than slots. Without
// colours the list stays empty.
std::string WriteMasterTheme(SlidePackage& package, const std::string& master,
                             const ppt::SchemeColors* colors) {
    constexpr std::string_view kSlots[] = {"a:lt1",     "a:dk1",     "a:lt2",   "a:dk2",
                                           "a:accent1", "a:accent2", "a:hlink", "a:folHlink"};
    const std::string stem = "ppt/theme/theme", part = package.newPartName(stem);
    ThemeColors own;
    for (size_t i = 0; colors && i < colors->size(); ++i)
        own.emplace_back(kSlots[i], SwapRedBlue((*colors)[i]));
    // The number is read back from the name: for theme3.xml, stoi stops at the point and gives 3,
    // and the theme is called by 3 - 2 = 1. Only number 1 gets the usual name.
    const int number = std::stoi(part.substr(stem.size()));
    WriteTheme(package.writer, master, part,
               number > 1 ? "디자인사용자지정" + std::to_string(number - 2) : std::string(kUsualThemeName),
               own);
    return part;
}

void PresentationPartWriter::writeViewProps() {
    const std::string part = "ppt/viewProps.xml";
    m_package.relate(m_presentation, "viewProps", part);
    m_package.writePart(
        part, "viewProps",
        R"(<p:viewPr><p:normalViewPr showOutlineIcons="0"><p:restoredLeft sz="15620"/>)"
        R"(<p:restoredTop sz="94660"/></p:normalViewPr><p:slideViewPr><p:cSldViewPr><p:cViewPr varScale="1">)"
        R"(<p:scale><a:sx n="51" d="100"/><a:sy n="51" d="100"/></p:scale><p:origin x="-660" y="-84"/>)"
        R"(</p:cViewPr><p:guideLst><p:guide orient="horz" pos="2160"/><p:guide pos="2880"/></p:guideLst>)"
        R"(</p:cSldViewPr></p:slideViewPr><p:notesTextViewPr><p:cViewPr><p:scale><a:sx n="100" d="100"/>)"
        R"(<a:sy n="100" d="100"/></p:scale><p:origin x="0" y="0"/></p:cViewPr></p:notesTextViewPr>)"
        R"(<p:gridSpacing cx="73736200" cy="73736200"/></p:viewPr>)");
}

void PresentationPartWriter::writePresProps() {
    const std::string part = "ppt/presProps.xml";
    m_package.relate(m_presentation, "presProps", part);
    m_package.writePart(part, "presProps", "<p:presentationPr/>");
}

void PresentationPartWriter::writeTableStyles() {
    const std::string part = "ppt/tableStyles.xml";
    m_package.relate(m_presentation, "tableStyles", part);
    m_package.writePart(part, "tableStyles",
                        R"(<a:tblStyleLst def="{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}"/>)");
}

// The part and its theme are written here, but the presentation shows the master only if the
// caller passes the returned list on to writePresentation.
std::string PresentationPartWriter::writeNotesMaster(const std::string& name) {
    m_package.writePart(
        name, "notesMaster",
        R"(<p:notesMaster><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>)" +
            ShapeTreeText(NotesMasterPlaceholders()) + "</p:cSld>" + ColourMapText() + NotesStyleText() +
            "</p:notesMaster>");
    WriteMasterTheme(m_package, name);
    return "<p:notesMasterIdLst><p:notesMasterId r:id=\"" +
           m_package.relate(m_presentation, "notesMaster", name) + "\"/></p:notesMasterIdLst>";
}

void PresentationPartWriter::writePresentation(std::string_view kind, const std::string& lists,
                                               int32_t firstSlideNumber) {
    // The attribute is left out for 1, which is its default.
    const std::string first =
        firstSlideNumber != 1 ? " firstSlideNum=\"" + std::to_string(firstSlideNumber) + '"' : "";
    // The schema fixes the order of these children: the lists of masters and slides, the two
    // sizes, then the text style. So the lists may hold nothing that belongs after the slide size.
    m_package.writePart(m_presentation, kind,
                        "<p:presentation saveSubsetFonts=\"1\"" + first + '>' + lists +
                            SlideSizeText(ppt::SlideSizeOf(m_package.document)) +
                            R"(<p:notesSz cx="6858000" cy="9144000"/><p:defaultTextStyle>)"
                            R"(<a:defPPr><a:defRPr lang="ko-KR"/></a:defPPr>)" +
                            OtherTextLevels(ppt::FaceOfNewText(m_package.document)) +
                            "</p:defaultTextStyle></p:presentation>");
}

}  // namespace kx::pptx
