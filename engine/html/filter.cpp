/*
 * Loads a page or a message into a document step by step. The functions at the end pick the first
 * page and the source of further ones, and HtmlFilter::load is then called until it returns true.
 * A Conversion parses one page and moves its finished lines into the last frame, some thousand
 * characters per call; the HtmlImporter lasts from the first page to the last and carries what
 * they share. A further page starts in the call after the one that ended the page before it.
 */
#include "engine/html/filter.h"

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/work_budget.h"
#include "engine/html/convert/converter.h"
#include "engine/html/convert/pictures.h"
#include "engine/html/page_properties.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/model/contents.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace html {
namespace {

// The conversion of a page to the body of a document, behind the pages before it.
class Conversion {
public:
    Conversion(HtmlImporter& importer, const Resource& page)
        : m_importer(importer),
          m_converter(importer, page),
          m_format(importer.document.m_CharAttrPool.m_Default, findLastFrame(importer.document)->getWidth()),
          m_story(importer.document, Story::Gaps::kept, importer.around.has_value()) {
        // Text that is put into other text starts with the spacing and letter size found there.
        // This comes first, so that enterBody already gets the format with them.
        if (importer.around) {
            m_format.takeSpacing(importer.around->paragraph);
            m_format.setFontSize(importer.around->letterSize);
        }
        m_converter.enterBody(m_format);
        m_converter.makeMargins(m_story, m_format);
        // Has to be asked before the page itself is listed. Behind other pages, beginDocument
        // would remove their text.
        if (importer.openPages.empty()) beginDocument();
        importer.openPages.push_back(page.location);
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
            // Stops only when there is also a new line in the document: within one long unfinished
            // paragraph, the step goes on past its limit. A step that begins at 10,000 characters
            // can end from 42,768 on.
            if (m_story.characterCount() >= enough && lines.getLast() != lastBefore) return false;
        }
        // The paragraph still being written when the page ends comes in here, before fitOwnPages
        // looks at the document.
        lines.appendAll(*m_story.finish(m_converter.penOf(m_format)));
        fitOwnPages(m_importer.document);
        return true;
    }

private:
    void beginDocument() {
        CWpDocument& document = m_importer.document;
        // White, and no colour at all, leave the document as it is.
        if (const uint32_t color = m_converter.backgroundColor().value_or(kWhite); color != kWhite)
            document.m_nBackgroundColor = static_cast<int32_t>(color);
        const HtmlImporter::HtmlImagePicture& background =
            getOrCreateHtmlPicture(m_converter, m_converter.root().attributes["background"]);
        if (background.isShown) document.m_pBackgroundImage = background.image;
        m_format.isOnPicture = background.isShown;
        findLastFrame(document)->getLineList()->removeAll();  // the empty paragraph of a new document
    }

    HtmlImporter& m_importer;
    HtmlConverter m_converter;
    Format m_format;
    Story m_story;
};

class HtmlFilter : public DocumentFilter, public MessageRestHolder, public ContentsHolder {
public:
    // The text around is copied, so it need not outlive this call. m_size reads m_page, which is
    // declared, and so initialised, before it.
    HtmlFilter(Resource page, PageSource source, const TextAround* around)
        : m_page(std::move(page)),
          m_size(std::ssize(m_page->bytes)),
          m_source(std::move(source)),
          m_around(around ? std::optional(*around) : std::nullopt) {}

    DocumentProperties properties() const override { return m_properties; }
    const MessageRest& messageRest() const override { return m_rest; }
    Contents contentsInFile(const CWpDocument&) override {
        return m_rest.attachments.empty() ? 0 : kAttachments;
    }

    bool load(CWpDocument& document, int32_t) override {
        // Each call gets a new budget by the size of the first page: 1000 bytes allow 8000.
        const WorkBudget work(kWorkPerByte * m_size);
        if (m_page) convertNextPage(document);
        if (m_conversion && m_conversion->convertHtmlDocument()) {
            // The conversion refers to the importer, which finish destroys, so it goes first. The
            // next page is fetched here, but converted from the next call on.
            m_conversion.reset();
            m_page = m_importer->source.loadNextPage();
            if (!m_page) finish();
        }
        ProgressTick();
        // A further call after the end finds neither, and returns true again.
        return !m_page && !m_conversion;
    }

private:
    void convertNextPage(CWpDocument& document) {
        const bool isFirst = !m_importer;
        // The source moves into the importer, so this can happen only once.
        if (isFirst) m_importer.emplace(document, std::move(m_source), m_around);
        // Empties m_page, so that load does not begin the same page again. The page's bytes are
        // gone after this statement.
        m_conversion.emplace(*m_importer, *std::exchange(m_page, std::nullopt));
        if (isFirst) m_properties = m_conversion->properties();
    }

    void finish() {
        // The source belongs to the importer, so what is left of the message is taken before the
        // reset.
        m_rest = m_importer->source.rest();
        m_importer.reset();
    }

    // Of what a style sheet may ask for, such as to look at all elements before each.
    static constexpr int64_t kWorkPerByte = 8;

    std::optional<Resource> m_page;  // until it is parsed
    const int64_t m_size;            // of the first one
    PageSource m_source;             // until the first one is
    std::optional<TextAround> m_around;
    std::optional<HtmlImporter> m_importer;
    // Declared after the importer, to which it refers, so that it is destroyed before it.
    std::optional<Conversion> m_conversion;
    DocumentProperties m_properties;
    MessageRest m_rest;
};

}  // namespace
}  // namespace html

std::unique_ptr<DocumentFilter> OpenHtmlPage(html::Resource page, html::PageSource source,
                                             const html::TextAround* around) {
    if (page.bytes.empty()) throw DamagedData("the page is empty");
    return std::make_unique<html::HtmlFilter>(std::move(page), std::move(source), around);
}

std::unique_ptr<DocumentFilter> OpenMhtMessage(std::string_view text) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    // The mark would otherwise be read as part of the first header's name.
    if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
    html::PageSource source{html::MhtDocument(text)};
    std::optional<html::Resource> page = source.loadNextPage();
    if (!page) throw DamagedData("the message holds no page");
    return OpenHtmlPage(*std::move(page), std::move(source));
}

std::unique_ptr<DocumentFilter> OpenHtmlDocument(CWpDocument& document, const std::string& path,
                                                 const std::string&) {
    const HeapBlock file = CFile(path, FileMode::read).readRest();
    const std::string_view bytes = AsText(file.span());
    // The type set beforehand decides, not the bytes.
    if (document.m_nTypeCode == DocumentType::mht) return OpenMhtMessage(bytes);
    return OpenHtmlPage({.location = path, .bytes = std::string(bytes)}, html::PageSource(path));
}

}  // namespace kx
