/*
 * Carries the title, author, description and keywords between the head of a page and the core
 * properties of a document. Both directions use the same table, so a META name added there is read
 * and written alike. The title stands apart because it has an element of its own.
 */
#include "engine/html/page_properties.h"

#include "engine/common/text/utf8.h"
#include "engine/html/export/markup.h"
#include "engine/html/parse/element.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

// By the names of META elements.
constexpr Keyword<std::string_view> kProperties[] = {
    {"author", "dc:creator"}, {"description", "dc:description"}, {"keywords", "cp:keywords"}};
const std::string kTitle = "dc:title";

}  // namespace

DocumentProperties ReadPageProperties(const HtmlDocumentElement& page) {
    DocumentProperties properties;
    if (!page.title.empty()) properties.core[kTitle] = page.title;
    for (const Attributes& meta : page.descriptions) {
        const auto property = FindKeyword(kProperties, Trimmed(meta["name"]));
        // emplace keeps an existing entry, so the first META element with content wins when a name
        // is repeated. An empty one does not take the place of a later one.
        if (property && !meta["content"].empty())
            properties.core.emplace(*property, Trimmed(meta["content"]));
    }
    return properties;
}

void WritePageProperties(HtmlTextBuffer& out, const DocumentProperties& properties) {
    if (const auto title = properties.core.find(kTitle); title != properties.core.end()) {
        out.writeStartTag("title");
        out.writeText(Utf8ToUtf16(title->second));
        out.write("</title>");
    }
    for (const auto& [name, property] : kProperties) {
        const auto found = properties.core.find(std::string(property));
        if (found != properties.core.end())
            out.writeStartTag("meta", AttributeText().add("name", name).add("content", found->second));
    }
}

}  // namespace kx::html
