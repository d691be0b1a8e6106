/*
 * Puts a document together as one HTML page, or as a fragment without html, head and body.
 * WriteBody sets the order: headers, text, footnotes, footers, and then frames and page layers
 * without an anchor. Before the text is written, FindLooseFrames ties such frames to paragraphs
 * through maps in the PageWriter, which all steps share along with the output buffer. Those maps
 * hold plain pointers, so the document and the collected layers have to outlive the writing.
 */
#include "engine/html/export/page_writer.h"

#include <algorithm>

#include "engine/html/export/build_objects.h"
#include "engine/html/export/build_text.h"
#include "engine/html/page_properties.h"
#include "engine/html/parse/attributes.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/lookups.h"

namespace kx::html {

namespace {

// Leaves the head open, so that page properties can follow before buildHtmlFromDocument ends it.
// The charset has to match the buffer, which is UTF-8.
constexpr std::string_view kHtmlStart =
    "<html xmlns:v=\"urn:schemas-microsoft-com:vml\"\r\n"
    "xmlns:b=\"urn:schemas-vexalune-com:XWordAx\"\r\n"
    "xmlns:o=\"urn:schemas-microsoft-com:office:office\"\r\n"
    "xmlns:w=\"urn:schemas-microsoft-com:office:word\">\r\n"
    "<head>\r\n"
    "<meta http-equiv=Content-Type content=\"text/html;charset=utf-8\">\r\n"
    "<meta name=Generator content=\"Vexalune XWordAx Unicode 1.0\">\r\n"
    "<style>\r\n"
    "v\\:* {behavior:url(#default#VML);}\r\n"
    "o\\:* {behavior:url(#default#VML);}\r\n"
    "w\\:* {behavior:url(#default#VML);}\r\n"
    "</style>";

std::string_view ExtensionOf(const ExportedPicture& picture) {
    // A format that browsers read keeps its own extension. For others the bytes decide, and ".bin"
    // is left for what they do not tell.
    if (const PictureFormat facts = FactsOf(picture.format); facts.readers & kReadByBrowsers)
        return facts.extension;
    const PictureFormat facts = WebFormatOf(picture.bytes.span());
    return facts.extension.empty() ? ".bin" : facts.extension;
}

AttributeText bodyAttributes(PageWriter& writer) {
    CWpDocument& document = writer.document;
    AttributeText attributes;
    // A picture wins over a colour, and -1 stands for no colour.
    if (document.m_pBackgroundImage)
        attributes.add("background", LinkPictureData(writer, *document.m_pBackgroundImage->m_pPicture));
    else if (document.m_nBackgroundColor != -1)
        attributes.add("bgcolor", colorText(document.m_nBackgroundColor));
    // The endless page has the margins that any page gets when it is read.
    if (const CLine* first = document.m_bContinuousView ? nullptr : getFirstLine(document)) {
        // The body has one pair of margins, so the column of the first line stands for all pages.
        // Zero or negative margins are left out.
        const VxRect& column = first->getFrame()->m_rcFrame;
        if (column.left > 0) attributes.add("leftmargin", twipsToPx(column.left));
        if (column.top > 0) attributes.add("topmargin", twipsToPx(column.top));
    }
    return attributes;
}

void WriteFootnotes(PageWriter& writer) {
    // One call from the first note on is enough, as it writes to the end of that text. Without
    // footnotes there is no rule either.
    CLine* first = findNoteLine(writer.document, NoteKind::footnote, 1);
    if (!first) return;
    writer.out.writeStartTag("hr");
    buildParagraphElements(writer, first);
}

bool HasContent(const CWpDocument& document, const CFrame& frame) {
    const std::vector<Paragraph> paragraphs = CollectParagraphs(frame.getFirstLine());
    // A paragraph with a single character counts as empty, so headers made up of such paragraphs
    // are not written.
    return std::ranges::any_of(paragraphs,
                               [&](const Paragraph& text) { return text.getChars(document).size() > 1; });
}

// Writes the headers, or the footers, of these sections, each text once.
void WriteFurniture(PageWriter& writer, std::span<const ExportSection> sections,
                    HeaderFooterSet SectionFurniture::*kind) {
    // Kept for one call, so a footer with the same text as a header is still written.
    std::vector<CFrame*> written;
    for (const ExportSection& section : sections) {
        const SectionFurniture& furniture = *section.format.furniture;
        const HeaderFooterSet& set = furniture.*kind;
        // First page, normal, even pages: the order in which they are written. Sets that the
        // section does not use are null here and are skipped below, before anything reads them.
        for (CFrame* frame : {furniture.titlePage ? set.first.get() : nullptr, set.normal.get(),
                              furniture.evenAndOdd ? set.even.get() : nullptr}) {
            const auto isSame = [&](CFrame* other) {
                // Sections often share a frame, and the pointers settle that without comparing
                // text. Three sections with equal footers give one footer.
                return other == frame || FramesHaveSameText(writer.document, other, frame);
            };
            if (!frame || !HasContent(writer.document, *frame) || std::ranges::any_of(written, isSame))
                continue;
            written.push_back(frame);
            buildParagraphElements(writer, frame->getFirstLine());
        }
    }
}

// What a user has drawn over a note has no place in its text. It goes with the paragraph that it begins at.
// A web page has no pages that a whole layer could cover: these stand before the text of their pages.
void FindLooseFrames(PageWriter& writer, const PageLayers& layers) {
    // Entries with the same page keep the order in which they were added, so the first in a range
    // is the first paragraph on that page. The search below and the layers rely on this.
    std::multimap<const CPage*, const CLine*> paragraphs;
    for (const Paragraph& paragraph : CollectParagraphs(getFirstLine(writer.document))) {
        // Paragraphs that belong to a note are no place for a loose frame.
        if (paragraph.firstLine->m_nNoteId == 0)
            paragraphs.emplace(paragraph.firstLine->getPage(), paragraph.firstLine);
    }
    for (const auto& layer : layers) writer.pagePictures.emplace(layer->m_pPage, layer.get());
    for (CFrame& frame : writer.document.m_Frames) {
        if (frame.m_pAnchorLine || !frame.m_pPage) continue;
        // On a page with a layer, the frame stays with the first paragraph, where the layer goes
        // too.
        const bool isOnPicture = writer.pagePictures.contains(frame.m_pPage);
        const CLine* beside = nullptr;
        for (auto [at, end] = paragraphs.equal_range(frame.m_pPage); at != end; ++at) {
            if (beside && isOnPicture) break;
            // A reader makes another line for what stands directly before a table.
            if (beside && at->second->m_Holds.table) continue;
            const int32_t top = WrapAdd(at->second->getFrame()->m_rcFrame.top, at->second->getTop());
            // The first paragraph is taken in any case, then the last one that begins no lower
            // than the frame. With tops at 1000, 2000 and 3000, a frame at 2500 goes with the
            // second, and one at 500 with the first.
            if (!beside || top <= frame.m_rcFrame.top) beside = at->second;
        }
        // A page without paragraphs gives no entry; such a frame is left for the end of WriteBody.
        if (beside) writer.looseFrames.emplace(beside, &frame);
    }
    for (const auto& layer : layers) {
        // Changes the layer itself, also when its page has no paragraph, so it is inline wherever
        // it is written.
        layer->m_nInlineMode = CFrame::kInline;
        const auto [first, end] = paragraphs.equal_range(layer->m_pPage);
        if (first != end) writer.looseFrames.emplace(first->second, layer.get());
    }
}

// Also writes the headers and footers of these sections.
void WriteBody(PageWriter& writer, std::span<const ExportSection> sections, const PageLayers& layers) {
    // Stands before the headers, so that a jump to "_top" reaches the very start of the page.
    if (writer.document.m_FieldList->hasKindZeroHyperlink()) {
        writer.out.writeStartTag("a", AttributeText().add("name", "_top"));
        writer.out.write("</a>");
    }
    WriteFurniture(writer, sections, &SectionFurniture::headers);
    // Has to come before the text, whose paragraphs are the keys of these maps.
    FindLooseFrames(writer, layers);
    buildParagraphElements(writer, getFirstLine(writer.document));
    WriteFootnotes(writer);
    WriteFurniture(writer, sections, &SectionFurniture::footers);
    // These are on pages without text.
    for (const auto& layer : layers) exportLooseFrame(writer, *layer);
    for (CFrame* frame : getFloatsAsRead(writer.document))
        if (!frame->m_pAnchorLine) exportLooseFrame(writer, *frame);
}

}  // namespace

std::string PageWriter::linkPicture(const ExportedPicture& picture) {
    // The new entry is already counted in the size, so the first picture is "image_1". A picture
    // with a known id gets the same address again and is not kept twice.
    const auto [known, isNew] = pictureAddresses.try_emplace(picture.id);
    if (isNew) {
        const std::string name = "image_" + std::to_string(pictureAddresses.size());
        known->second = keepPicture(picture, name + std::string(ExtensionOf(picture)));
    }
    return known->second;
}

std::string buildHtmlFromDocument(CWpDocument& document, const LinkPicture& linkPicture) {
    PageWriter writer{document, linkPicture};
    // Owns the page layers that the writer's maps will point to, so it has to live until the body
    // is written. Layers are erased here, before those pointers exist.
    DocumentText text = CollectDocumentText(document);
    // The paper of a template would stand before the text of each page.
    std::erase_if(text.pageLayers, [](const std::unique_ptr<CFrame>& layer) {
        return layer->m_bBehindText && !layer->m_pPage->m_pBackground;
    });
    writer.out.write(kHtmlStart);
    if (document.m_pDocFilter) WritePageProperties(writer.out, document.m_pDocFilter->properties());
    writer.out.writeEndTag("head");
    // The attributes are complete before the start tag is written, while the content goes directly
    // into the same buffer behind it.
    writer.out.writeElement("body", bodyAttributes(writer),
                            [&] { WriteBody(writer, text.sections, text.pageLayers); });
    writer.out.writeEndTag("html");
    return writer.out.take();
}

std::string BuildHtmlFragment(CWpDocument& document, const LinkPicture& linkPicture) {
    PageWriter writer{document, linkPicture};
    // Without sections there are no headers or footers, and without layers no page pictures.
    // Footnotes and loose frames are still written.
    WriteBody(writer, {}, {});
    return writer.out.take();
}

}  // namespace kx::html
