// A web page and its pictures as one MIME message (RFC 2045 to 2047, RFC 2557), with the page's plain text as
// an alternative for those who show no HTML.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/image/bitmap/image_source.h"

namespace kx {
class CStream;
}

namespace kx::html {

struct HtmlPartRecord {
    std::string name;  // ASCII, with the extension that says its media type
    std::string contentId;
    SharedBytes bytes;
};

// A new one each time.
std::string MakeContentId();

// The page is UTF-8. May yield, and throws what the stream throws.
void writeMimeMessage(CStream& target, std::string_view page, const std::vector<HtmlPartRecord>& parts);

// Of a page that we wrote: the text of its body, with a line for each paragraph.
std::string HtmlToPlainText(std::string_view page);

}  // namespace kx::html
