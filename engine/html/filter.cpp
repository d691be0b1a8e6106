#include "engine/html/filter.h"

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/progress.h"
#include "engine/html/convert/converter.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/page_properties.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace html {
namespace {

// The conversion of a page to the body of a document.
class Conversion {
public:
    Conversion(CWpDocument& document, const Resource& page, PageSource source)
        : m_importer(document, std::move(source)),
          m_converter(m_importer, page),
          m_format(document.m_CharAttrPool.m_Default, findLastFrame(document)->getWidth()),
          m_story(document, Story::Gaps::kept) {
        m_importer.openPages.push_back(page.location);
        m_converter.enterBody(m_format);
        setPageBackground();
        findLastFrame(document)->getLineList()->removeAll();  // the empty paragraph of a new document
    }

    DocumentProperties properties() const { return ReadPageProperties(m_converter.root()); }

    // Some screens more. True at the end.
    bool convertHtmlDocument() {
        constexpr int64_t kCharactersPerStep = 32 * 1024;
        CLineList& lines = *findLastFrame(m_importer.document)->getLineList();
        const int64_t enough = m_story.characterCount() + kCharactersPerStep;
        const CLine* const lastBefore = lines.getLast();
        while (m_converter.convertNext(m_story, m_format)) {
            m_story.moveFinishedLinesTo(lines);
            if (m_story.characterCount() >= enough && lines.getLast() != lastBefore) return false;
        }
        lines.appendAll(*m_story.finish(m_converter.penOf(m_format)));
        fitOwnPages(m_importer.document);
        return true;
    }

private:
    void setPageBackground() {
        CWpDocument& document = m_importer.document;
        if (const uint32_t color = m_converter.backgroundColor().value_or(kWhite); color != kWhite)
            document.m_nBackgroundColor = static_cast<int32_t>(color);
        const HtmlImporter::HtmlImagePicture& background =
            getOrCreateHtmlPicture(m_converter, m_converter.root().attributes["background"]);
        if (background.isShown) document.m_pBackgroundImage = background.image;
    }

    HtmlImporter m_importer;
    HtmlConverter m_converter;
    Format m_format;
    Story m_story;
};

class HtmlFilter : public DocumentFilter {
public:
    HtmlFilter(Resource page, PageSource source) : m_page(std::move(page)), m_source(std::move(source)) {}

    DocumentProperties properties() const override { return m_properties; }

    bool load(CWpDocument& document, int32_t) override {
        if (m_page) {
            m_conversion.emplace(document, *std::exchange(m_page, std::nullopt), std::move(m_source));
            m_properties = m_conversion->properties();
        }
        if (m_conversion && m_conversion->convertHtmlDocument()) m_conversion.reset();
        ProgressTick();
        return !m_conversion;
    }

private:
    std::optional<Resource> m_page;  // until it is parsed
    PageSource m_source;
    std::optional<Conversion> m_conversion;
    DocumentProperties m_properties;
};

}  // namespace
}  // namespace html

std::unique_ptr<DocumentFilter> OpenHtmlPage(html::Resource page, html::PageSource source) {
    if (page.bytes.empty()) throw DamagedData("the page is empty");
    return std::make_unique<html::HtmlFilter>(std::move(page), std::move(source));
}

std::unique_ptr<DocumentFilter> OpenMhtMessage(std::string_view text) {
    html::MhtDocument message(text);
    const html::MimePart* part = message.page();
    if (!part) throw DamagedData("the message holds no page");
    html::Resource page{part->location, part->content, part->charset};
    if (part->mediaType == "text/plain") page.bytes.insert(0, "<plaintext>");
    return OpenHtmlPage(std::move(page), html::PageSource(std::move(message)));
}

std::unique_ptr<DocumentFilter> OpenHtmlDocument(CWpDocument& document, const std::string& path,
                                                 const std::string&) {
    const HeapBlock file = CFile(path, FileMode::read).readRest();
    const std::string_view bytes = AsText(file.span());
    if (document.m_nTypeCode == DocumentType::mht) return OpenMhtMessage(bytes);
    return OpenHtmlPage({.location = path, .bytes = std::string(bytes)}, html::PageSource(path));
}

}  // namespace kx
