// The page of the web layout is as wide as the screen, and for printing as wide as the paper. The view may be
// needed between two sheets, so each side asks for its width before it draws: nothing happens when the page
// has it already.
#pragma once

#include <cstdint>

namespace kx {

class WpDocumentHost;

// Twips. Lays out all text.
void fitLongPageToPaper(WpDocumentHost& host, int32_t width);
void fitLongPageToScreen(WpDocumentHost& host);

}  // namespace kx
