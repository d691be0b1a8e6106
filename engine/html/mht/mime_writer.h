// A web page and its pictures as one MIME message (RFC 2045 to 2047, RFC 2557), with the page's plain text as
// an alternative for programs that do not show HTML.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/html/mht/message_rest.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {
class CStream;
}

namespace kx::html {

struct HtmlPartRecord {
    std::string name;  // ASCII, with an extension that determines its media type
    std::string contentId;
    SharedBytes bytes;
};

// A new random id.
std::string MakeContentId();

// The page is UTF-8. May yield. Throws the exceptions of the stream.
void writeMimeMessage(CStream& target, std::string_view page, const std::vector<HtmlPartRecord>& parts,
                      const MessageRest& rest);

// For a page written by this engine: the text of its body, with one line for each paragraph.
std::string HtmlToPlainText(std::string_view page);

}  // namespace kx::html
