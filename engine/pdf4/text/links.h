// The links of a page. Each is tied to the text that it covers, so that it stays with it when the page is
// reflowed.
#pragma once

#include <string>

#include "engine/pdf4/text/text_page.h"

class LinkAction;

namespace kx::pdf {

// One of the two is set.
struct LinkTarget {
    std::string address;
    const LinkAction* destination = nullptr;  // in the document, which owns it
};

// As the document has it.
struct LinkArea {
    Box box;
    LinkTarget target;
};

struct PdfLinkEntry {
    PdfTextRange range;
    LinkTarget target;
};

// Addresses first, and normalised. A link over no text is dropped, as is a telephone link over what is no
// number.
std::vector<PdfLinkEntry> BuildLinks(std::span<const LinkArea> areas, const PdfTextPage& text);

// With the scheme that the text lacks. Empty for any scheme but http, https, mailto and tel: a document must
// not have the app open files or other programs.
std::string LinkTargetNormalize(std::string_view text);

}  // namespace kx::pdf
