// The links of a page. Each is tied to the text or picture that it covers, so that it stays with it when the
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

// As the document has it.
struct LinkArea {
    Box box;
    LinkTarget target;
};

struct PdfLinkEntry {
    Box box;
    PdfTextRange range;  // empty where it covers no text
    LinkTarget target;
};

// Addresses first, and normalised. A telephone link over what is no number is dropped.
std::vector<PdfLinkEntry> buildLinks(std::span<const LinkArea> areas, const PdfTextPage& text);

// Where the link can be touched.
std::vector<Box> LinkRects(const PdfLinkEntry& link, const PdfTextPage& text, TextSpace space);

// With the scheme that the text lacks. Empty for any scheme but http, https, mailto and tel: a document must
// not have the app open files or other programs.
std::string LinkTargetNormalize(std::string_view text);

}  // namespace kx::pdf
