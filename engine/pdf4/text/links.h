// The links of a page. Each is attached to the text or picture that it covers, so that it follows it when the
// page is reflowed.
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

// A link annotation of the document.
struct LinkArea {
    Box box;
    LinkTarget target;
};

struct PdfLinkEntry {
    Box box;
    PdfTextRange range;  // empty where it covers no text
    LinkTarget target;
};

// Addresses come first, and are normalised. A telephone link is dropped if its text is no telephone number.
std::vector<PdfLinkEntry> buildLinks(std::span<const LinkArea> areas, const PdfTextPage& text);

// The touchable areas of the link.
std::vector<Box> LinkRects(const PdfLinkEntry& link, const PdfTextPage& text, TextSpace space);

// Returns the address with its scheme added if missing. Empty for any scheme but http, https, mailto and tel:
// a document must not have the app open files or other programs.
std::string LinkTargetNormalize(std::string_view text);

}  // namespace kx::pdf
