// Walks the tree of one page and writes it into the word processor's model.
//
// The converter keeps what goes by the order of the page and not by its nesting: the open markers and link.
// Each kind of element with special treatment has a separate function, in the file of its subject.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/html/convert/format.h"
#include "engine/html/convert/open_markers.h"
#include "engine/html/convert/story.h"
#include "engine/html/css/rules.h"
#include "engine/html/page_source.h"
#include "engine/html/text_around.h"
#include "engine/xwp/drawing/image_pool.h"

namespace kx::html {

// Data shared by a page and the pages in its frames.
struct HtmlImporter {
    struct HtmlImagePicture {
        PooledImage image;  // null when it cannot be loaded
        VxPoint size;       // pixels
        bool isShown = false;
        RefString address;  // of a picture that cannot be loaded
    };

    HtmlImporter(CWpDocument& target, PageSource pageSource, std::optional<TextAround> textAround);

    CWpDocument& document;
    PageSource source;
    std::optional<TextAround> around;  // into which the page is pasted
    FontNames fonts;
    std::unordered_map<std::string, HtmlImagePicture> pictures;  // by the page's location and the reference
    std::vector<std::string> openPages;                          // their locations
    size_t framedPageCount = 0;
};

class HtmlConverter;

// The picture that was converted last.
struct LastPicture {
    bool isWithoutScript = false;  // for browsers without scripts
    std::vector<std::string> addresses;
};

// An element that is being converted, with its format and the story that it is written to.
struct Node {
    HtmlConverter& converter;
    Story& story;
    const HtmlElement& element;
    const CssComputedValues& css;
    Format& format;

    const Attributes& attributes() const { return element.attributes; }
    CWpDocument& document() const;
    Pen pen() const;
    // From its CSS, or else from its attribute.
    Extent width() const;
    Extent height() const;
};

class HtmlConverter {
public:
    // Parses the page and its style sheets. May yield.
    HtmlConverter(HtmlImporter& importer, const Resource& page);

    HtmlImporter& importer() const { return m_importer; }
    const std::string& location() const { return m_location; }
    const HtmlDocumentElement& root() const { return *m_root; }
    // For a row, also what its group declares.
    CssComputedValues styleOf(const HtmlElement& element) const;
    std::optional<uint32_t> backgroundColor() const;
    LastPicture& lastPicture() { return m_lastPicture; }

    // Applies the styles of the BODY element to the format of the surrounding text.
    void enterBody(Format& format);
    // Leaves room before the text for what is drawn in the margins of the page.
    void makeMargins(Story& story, Format& format) const;
    // Converts and then deletes the next child of the body. Returns false when there was none.
    bool convertNext(Story& story, Format& bodyFormat);

    void writeHtmlElement(const HtmlElement& element, Story& story, Format& parentFormat);
    void writeChildren(const HtmlElement& element, Story& story, Format& format);
    // The children of a block, or the line that its border is without any.
    void writeContent(const Node& node);
    // Converts the text of a cell or a box. Markers that are still open at its end are closed.
    std::unique_ptr<CLineList> writeFrameText(const HtmlElement& element, Format& format, Story::Gaps gaps);
    // Consecutive blanks are written as one space, unless the text is preformatted.
    void writeText(const HtmlElement& text, Story& story, const Format& format);

    Pen penOf(const Format& format) const;

private:
    // A elements do not nest, and end only by a tag.
    struct OpenLink {
        std::shared_ptr<const CHyperlink> field;  // null while there is none
        uint32_t color = 0;
        bool isUnderlined = true;
        int32_t depth = 0;  // a colour from deeper in the tree wins over the link's
    };

    // Also those that it imports, before it. `base` is its location.
    void readStyleSheet(std::string_view text, const std::string& base);
    void loadLinkedStyleSheet(std::string_view address, const std::string& base);
    // If links of the page lead to the element by its id.
    void writePlace(const HtmlElement& element, Story& story);
    void writeMarker(const HtmlElement& marker, Story& story, Format& format);
    void beginAnchorImport(const HtmlElement& anchor, const CssComputedValues& css, Story& story,
                           const Format& format);
    void writeNode(const Node& node);
    void beginPageBehindBreak(Story& story, const Pen& pen);

    HtmlImporter& m_importer;
    std::string m_location;
    std::unique_ptr<HtmlDocumentElement> m_root;
    CssRuleList m_rules;
    size_t m_linkedSheetCount = 0;
    size_t m_convertedCount = 0;
    OpenMarkers m_markers;
    OpenLink m_link;
    LastPicture m_lastPicture;
    const Story* m_text = nullptr;  // of the page itself: that of a box or cell has no pages
    bool m_isPageEnd = false;       // the next text begins a page
};

}  // namespace kx::html
