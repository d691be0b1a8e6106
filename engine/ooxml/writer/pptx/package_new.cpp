/*
 * Builds a presentation package from the pages of a document. The slides are written first, and
 * meanwhile each one is assigned to a layout under its master in m_masters. The masters follow in
 * order of page number: each writes its layouts, which link themselves to their slides, and its
 * theme. The presentation part comes after them because its lists hold the relationship ids they
 * received, and the properties follow with the counts gathered on the way.
 */
#include "engine/ooxml/writer/pptx/package_new.h"

#include <algorithm>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/default_styles.h"
#include "engine/ooxml/writer/pptx/presentation_parts.h"
#include "engine/ooxml/writer/pptx/slide_parts.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/slide_source.h"

namespace kx::pptx {

namespace {

// writeSlides passes the name of the notes master to the notes parts before write() creates that
// part, so both must use this one constant.
const std::string kPresentation = "ppt/presentation.xml", kNotesMaster = "ppt/notesMasters/notesMaster1.xml";

// Ties a layout code to the name and the type attribute that writeLayout puts in the part. A code
// without a row gets a generated name and no type.
struct LayoutForm {
    SlideLayoutType code;
    const char* name;
    const char* type;
};

// Indexed by LayoutKind, followed by those that are written only for masters with such slides.
constexpr LayoutForm kLayoutForms[] = {
    {SlideLayoutType::titleSlide, "Title Slide", "title"},
    {SlideLayoutType::titleBody, "Title and Content", "obj"},
    {SlideLayoutType::sectionHeader, "Section Header", "secHead"},
    {SlideLayoutType::twoColumns, "Two Content", "twoObj"},
    {SlideLayoutType::comparison, "Comparison", "twoTxTwoObj"},
    {SlideLayoutType::titleOnly, "Title Only", "titleOnly"},
    {SlideLayoutType::blank, "Blank", "blank"},
    {SlideLayoutType::objectWithCaption, "Content with Caption", "objTx"},
    {SlideLayoutType::pictureWithCaption, "Picture with Caption", "picTx"},
    {SlideLayoutType::verticalText, "Title and Vertical Text", "vertTx"},
    {SlideLayoutType::verticalTitleBody, "Vertical Title and Text", "vertTitleAndTx"},
    {SlideLayoutType::twoRows, "Title and Text/Content", "txOverObj"},
    {SlideLayoutType::columnTwoRows, "Title,Content and Two Content", "objAndTwoObj"},
    {SlideLayoutType::twoRowsColumn, "Title,Two Content and Content", "twoObjAndObj"},
    {SlideLayoutType::twoColumnsRow, "Title and Two Content/Text", "twoObjOverTx"},
    {SlideLayoutType::fourObjects, "Title and Four Content", "fourObj"},
    {SlideLayoutType::bigObject, "Content", "objOnly"},
    {SlideLayoutType::verticalTwoRows, "Vertical Title and Text/Chart", "vertTitleAndTxOverChart"},
};
// A row below this index has the LayoutKind of the same value. A row from here on has no kind of
// its own and borrows blank, so further rows of that sort belong at the end.
constexpr auto kStandardLayouts = static_cast<size_t>(LayoutKind::custom);

const LayoutForm* FindForm(SlideLayoutType code) {
    const LayoutForm* form = std::ranges::find(kLayoutForms, code, &LayoutForm::code);
    return form != std::end(kLayoutForms) ? form : nullptr;
}

// Null for a custom one.
const LayoutForm* FormOfSlide(const CPage& slide) {
    const SlideLayoutType code = slide.m_Slide.layout;
    if (code == SlideLayoutType::custom) return nullptr;
    const LayoutForm* form =
        FindForm(code == SlideLayoutType::masterTitle ? SlideLayoutType::titleOnly : code);
    // Any other code without a row becomes blank, so that null keeps its one meaning, a custom
    // layout.
    return form ? form : FindForm(SlideLayoutType::blank);
}

std::string WriteFrames(SlideShapeWriter& shapes, const std::vector<CFrame*>& frames) {
    std::string xml;
    // Later shapes lie in front of earlier ones, so the order of the frames has to be kept.
    for (CFrame* frame : frames) xml += shapes.writeNewFrame(*frame);
    return xml;
}

}  // namespace

void PptxWriter::write(const std::string& path) {
    // Fills m_slides, m_masters and the counts that the steps below read, so it has to come first.
    writeSlides();
    std::string lists = "<p:sldMasterIdLst>";
    for (const auto& [number, master] : m_masters) lists += writeMaster(master);
    std::string slideList;
    // Ids run on from kFirstSlideId in the order of the pages: the third slide gets kFirstSlideId
    // + 2.
    for (uint32_t id = kFirstSlideId; const std::string& slide : m_slides)
        slideList += IdListEntry("p:sldId", id++, m_package.relate(kPresentation, "slide", slide));

    PresentationPartWriter parts(m_package, kPresentation);
    // The schema fixes the order of the lists: masters, notes masters, slides. Without notes there
    // is no notes master.
    lists += "</p:sldMasterIdLst>" + (m_notesCount > 0 ? parts.writeNotesMaster(kNotesMaster) : "");
    // The presentation shares the theme of the first master, which writeMaster has put in
    // m_themes.
    if (!m_themes.empty()) m_package.relate(kPresentation, "theme", m_themes.front());
    parts.writePresProps();
    parts.writeViewProps();
    parts.writeTableStyles();
    const SlideSource* source = GetSlideSource(m_package.document);
    parts.writePresentation(MainPartKind(path), lists + "<p:sldIdLst>" + slideList + "</p:sldIdLst>",
                            source ? source->firstSlideNumber : 1);
    writeProperties(path);
    m_package.relate("", "officeDocument", kPresentation);
}

void PptxWriter::writeSlides() {
    for (int32_t number = 1; const CPage* page = LoadSlideIntoPage(m_package.document, number); ++number) {
        {
            // Invisible slides may be unloaded when other tasks run.
            const NoYield noYield;
            // The reference stays valid because m_slides does not grow again before the next
            // round.
            const std::string& part = m_slides.emplace_back(m_package.newPartName("ppt/slides/slide"));
            writeSlidePart(m_package, *page, part, SlideShapeWriter::Layout::standard);
            recordLayout(*page, part);
            if (const CFrame* notes = page->getPlaceholderFrame())
                writeNotesPart(m_package, *notes, part, kNotesMaster);
            m_notesCount += page->getPlaceholderFrame() != nullptr;
            m_hiddenCount += page->m_Slide.isHidden;
        }
        ProgressTick();
        // Stands outside the block above, where NoYield is no longer in force.
        YieldToNextTask();
    }
}

// A title master is written as a layout. A slide uses the standard layout of its kind. A slide with other
// background shapes gets a custom layout, and so does one without any, since some programs support hiding
// them only on a layout.
void PptxWriter::recordLayout(const CPage& slide, const std::string& part) {
    const CPage* base = slide.getMasterPage(&m_package.document);
    const CPage* under = base ? base->getMasterPage(&m_package.document) : nullptr;
    // With two levels the nearer page becomes the layout page and the one under it the master: a
    // slide on page 2, which itself lies on page 1, gives layoutPage 2 and masterPage 1. With one
    // level there is no layout page. With none the entry has the key 0 and a null page.
    const CPage *masterPage = under ? under : base, *layoutPage = under ? base : nullptr;
    PptxMasterEntry& master = m_masters[masterPage ? masterPage->m_nPageNumber : 0];
    master.page = masterPage;
    std::vector<PptxLayoutEntry>& layouts = master.layouts;
    // Adds entries for the first slide of a master; later the size is already at least
    // kStandardLayouts. So a master has all standard layouts, at the indexes of their kinds, even
    // if no slide uses them.
    for (size_t kind = layouts.size(); kind < kStandardLayouts; ++kind)
        layouts.push_back({static_cast<LayoutKind>(kind), kLayoutForms[kind].code});

    const bool isBare = !slide.m_bShowsMasterFrames;
    // A layout without slides can still take any layout page, while one in use matches only slides
    // with the same page. Standard entries are not bare, so a bare slide passes them over.
    const auto find = [&](LayoutKind kind, SlideLayoutType code) {
        return std::ranges::find_if(layouts, [&](const PptxLayoutEntry& each) {
            return each.kind == kind && each.code == code && each.isBare == isBare &&
                   (each.slides.empty() || each.page == layoutPage);
        });
    };
    const LayoutForm* form = FormOfSlide(slide);
    const bool isExtra = form && form >= kLayoutForms + kStandardLayouts;
    // An extra form gets the placeholders of blank but keeps its own code, from which writeLayout
    // takes the name and type.
    const LayoutKind kind = !form     ? LayoutKind::custom
                            : isExtra ? LayoutKind::blank
                                      : static_cast<LayoutKind>(form - kLayoutForms);
    const SlideLayoutType ownCode = isExtra ? form->code : SlideLayoutType::custom;
    auto layout = form ? find(kind, form->code) : layouts.end();
    // For a slide that found no layout of its own code. Of two bare titleBody slides on one page,
    // the first finds nothing here either and adds an entry with that kind and the code custom;
    // the second finds this entry.
    if (layout == layouts.end()) layout = find(kind, ownCode);
    // Here layout is the end, so the entry is appended and the standard ones stay first. Inserting
    // may move the entries, hence the iterator is taken anew.
    if (layout == layouts.end())
        layout = layouts.insert(layout, {.kind = kind, .code = ownCode, .isBare = isBare});
    // Claims a layout that was unused until now for this page; from then on the search above holds
    // it to that page.
    layout->page = layoutPage;
    layout->slides.push_back(part);
}

std::string PptxWriter::writeLayout(const PptxLayoutEntry& layout, const std::string& master,
                                    int& customCount) {
    const std::string part = m_package.newPartName("ppt/slideLayouts/slideLayout");
    // The slides were written before their layout had a part name, so they are linked to it now,
    // under the fixed id kLayoutLinkId.
    for (const std::string& slide : layout.slides)
        m_package.relate(slide, "slideLayout", part, kLayoutLinkId);
    PartRelations relations(m_package, std::set{m_package.relate(part, "slideMaster", master)});
    SlideShapeWriter shapes(relations, SlideShapeWriter::Layout::none);
    // Reserves the ids of the placeholders before WriteFrames runs, so that the shapes of the
    // frames do not repeat them within the part.
    for (uint32_t id = 2; id <= kLastPlaceholderId; ++id) shapes.takenIds.insert(id);

    const LayoutForm* form = FindForm(layout.code);
    std::string name = form ? form->name : "사용자 지정 레이아웃";
    // The count starts anew for each master. The first custom layout has the plain name, the
    // second gets the prefix 1_, the third 2_.
    if (!form && customCount++ > 0) name = std::to_string(customCount - 1) + '_' + name;
    // The shapes of the master are also hidden where the layout page itself does not show those of
    // the page under it.
    std::string xml = layout.isBare || (layout.page && !layout.page->m_bShowsMasterFrames)
                          ? "<p:sldLayout showMasterSp=\"0\""
                          : "<p:sldLayout";
    xml += form ? " type=\"" + std::string(form->type) + "\" preserve=\"1\">"
                : " preserve=\"1\" userDrawn=\"1\">";
    xml += "<p:cSld name=\"" + name + "\">" + shapes.writeBackgroundFill(ppt::FindBackground(layout.page));
    xml += ShapeTreeText(
        LayoutPlaceholders(layout.kind, ppt::SlideSizeOf(m_package.document)) +
        WriteFrames(shapes, ppt::ShownFramesOfMaster(m_package.document,
                                                     layout.isBare ? nullptr : layout.page, nullptr)));
    xml.append("</p:cSld>").append(kColourMapOverride).append("</p:sldLayout>");
    m_package.writePart(part, "slideLayout", xml);
    relations.flushMedia(part, xml);
    return part;
}

std::string PptxWriter::writeMaster(const PptxMasterEntry& master) {
    constexpr const char* kWhiteBackground =
        R"(<p:bg><p:bgPr><a:solidFill><a:srgbClr val="ffffff"/></a:solidFill><a:effectLst/></p:bgPr></p:bg>)";
    const std::string part = m_package.newPartName("ppt/slideMasters/slideMaster");
    // Masters and layouts share one range of ids, which the format starts at 0x80000000. A master
    // takes its id before its layouts: the first gets 0x80000000, its n layouts the next n, and
    // the second master 0x80000000 + n + 1.
    const std::string entry =
        IdListEntry("p:sldMasterId", m_nextMasterId++, m_package.relate(kPresentation, "slideMaster", part));
    std::string layouts;
    // Links go both ways: writeLayout relates the layout to this master, and the call around it
    // relates the master to the layout.
    for (int customCount = 0; const PptxLayoutEntry& layout : master.layouts)
        layouts += IdListEntry("p:sldLayoutId", m_nextMasterId++,
                               m_package.relate(part, "slideLayout", writeLayout(layout, part, customCount)));
    m_themes.push_back(
        WriteMasterTheme(m_package, part, ppt::ColorsOfMaster(m_package.document, master.page)));

    PartRelations relations(m_package, m_package.writer.linksOf(part));
    SlideShapeWriter shapes(relations, SlideShapeWriter::Layout::none);
    const std::string background = shapes.writeBackgroundFill(ppt::FindBackground(master.page));
    for (uint32_t id = 2; id <= kLastPlaceholderId; ++id) shapes.takenIds.insert(id);
    const std::vector<CFrame*> frames =
        master.page ? ppt::FramesOfPage(m_package.document, *master.page) : std::vector<CFrame*>();
    // The placeholder types that the page itself provides. A negative type marks a frame that is
    // no placeholder.
    std::set<PlaceholderType> existing;
    for (const CFrame* frame : frames) {
        if (frame->m_nPlaceholderType >= 0)
            existing.insert(static_cast<PlaceholderType>(frame->m_nPlaceholderType));
    }
    // A master always states a background here; white stands in where none was found.
    const std::string xml = "<p:sldMaster><p:cSld>" + (background.empty() ? kWhiteBackground : background) +
                            ShapeTreeText(MasterPlaceholders(ppt::SlideSizeOf(m_package.document), existing) +
                                          WriteFrames(shapes, frames)) +
                            "</p:cSld>" + ColourMapText() + "<p:sldLayoutIdLst>" + layouts +
                            "</p:sldLayoutIdLst>" +
                            MasterTextStylesText(ppt::FaceOfNewText(m_package.document)) + "</p:sldMaster>";
    m_package.writePart(part, "slideMaster", xml);
    relations.flushMedia(part, xml);
    ProgressTick();
    YieldToNextTask();
    return entry;
}

void PptxWriter::writeProperties(const std::string& path) {
    const DocumentFilter* reader = m_package.document.m_pDocFilter.get();
    DocumentProperties properties = reader ? reader->properties() : DocumentProperties();
    if (properties.isEmpty()) properties.company = kDefaultCompany;
    if (properties.core.empty()) {
        const std::string_view file = getFileName(path);
        // The title ends at the first dot of the file name: report.pptx and report.v2.pptx both
        // give report. A name without a dot is taken whole.
        properties.core = {{"dc:title", std::string(file.substr(0, file.find('.')))},
                           {"dc:creator", "User"},
                           {"cp:lastModifiedBy", "User"},
                           {"cp:revision", "1"}};
    }
    writeCoreProps(m_package.writer, MadeNow(properties.core));
    if (!properties.custom.empty()) WriteCustomPart(OpenCustomPart(m_package.writer), properties.custom);
    // The counts of slides, notes and hidden slides come from writeSlides and are final by now;
    // the other figures are fixed at 0.
    const auto addFigures = [&](XmlElementNode& root) {
        root.addChildElement("PresentationFormat").addText("On-screen Show");
        for (const auto& [name, count] : {std::pair("TotalTime", 0),
                                          {"Words", 0},
                                          {"Paragraphs", 0},
                                          {"Slides", static_cast<int32_t>(m_slides.size())},
                                          {"Notes", m_notesCount},
                                          {"HiddenSlides", m_hiddenCount},
                                          {"MMClips", 0}})
            root.addChildElement(name).addText(std::to_string(count));
        const auto addVector = [&](const char* name, int size, const char* type) -> XmlElementNode& {
            return root.addChildElement(name)
                .addChildElement("vt:vector")
                .addIntAttribute("size", size)
                .addAttribute("baseType", type);
        };
        // Two pairs of a heading and its count, thus four variants. The counts, 0 and 1, must add
        // up to the size of TitlesOfParts, which is 1.
        XmlElementNode& headings = addVector("HeadingPairs", 4, "variant");
        for (const auto& [type, value] :
             {std::pair("vt:lpstr", "Theme"), {"vt:i4", "0"}, {"vt:lpstr", "Slide Titles"}, {"vt:i4", "1"}})
            headings.addChildElement("vt:variant").addChildElement(type).addText(value);
        addVector("TitlesOfParts", 1, "lpstr").addChildElement("vt:lpstr").addText("Title text");
    };
    WriteAppProperties(m_package.writer, addFigures, properties);
}

}  // namespace kx::pptx
