/*
 * Walks through the main document part to find the properties of sections and the page background,
 * passing over the text. next() resumes the parse, which suspends itself at the end of a w:sectPr,
 * so a call yields one section in document order. The place of an element is kept in event.data2
 * and decides how its children are treated.
 */
#include "engine/ooxml/docx_reader/parts/section_scan.h"

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/vml/color.h"

namespace kx::docx {

namespace {

// Set on an element and seen by its children. kAmongBlocks is zero, the place where the root
// element has to start.
enum Place : intptr_t { kAmongBlocks, kInParagraph, kInParagraphProps, kInBackground };

}  // namespace

DocxSectionScan::DocxSectionScan(OpcPackage& package)
    : m_parse(package.parseItemInSteps(package.mainPart(), {this})) {
    if (!m_parse) throw DamagedData("the package has no main document part");
}

DocxSectionScan::~DocxSectionScan() = default;

std::optional<DocxSectionProps> DocxSectionScan::next() {
    m_parse->run();
    // Empties m_section too, so that a run which finds no further section returns nothing instead
    // of the last one again.
    return std::exchange(m_section, std::nullopt);
}

void DocxSectionScan::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (event.data2 == kAmongBlocks)
        startBlock(name, event);
    else if (event.data2 == kInParagraph && name == "pPr")
        event.data2 = kInParagraphProps;
    else if (event.data2 == kInParagraphProps && name == "sectPr")
        startSection(event);
    else if (event.data2 == kInBackground && name == "background")
        m_background.shape = vml::CreateShape(m_vml, event);
    else
        event.skip = true;
}

// Must find the same paragraphs as the story of the body (story.h).
void DocxSectionScan::startBlock(std::string_view name, ElementEvent& event) {
    if (name == "p") {
        event.data2 = kInParagraph;
        // Lets other tasks run once per paragraph, so a long document does not hold them up.
        YieldToNextTask();
    } else if (name == "sectPr") {
        startSection(event);
    } else if (name == "background") {
        const std::string_view color = AttributeReader(event).find("w:color").value_or("auto");
        if (color != "auto") m_background.color = vml::ParseDocxColor(color);
        event.data2 = kInBackground;
    } else if (!FollowFallback(event)) {
        // Tables and property elements are passed over whole; other containers, such as the body,
        // are entered and their children still count as blocks.
        event.skip = name == "tbl" || name.ends_with("Pr");
    }
}

void DocxSectionScan::startSection(ElementEvent& event) {
    HandChildrenTo(m_section.emplace(), event);
    // Without the end event the parse would not stop here and would go on to the next section.
    event.wantEnd = true;
}

void DocxSectionScan::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "sectPr") event.reader.suspend();
}

}  // namespace kx::docx
