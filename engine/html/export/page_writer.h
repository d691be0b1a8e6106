// A word-processor document as HTML, written in one walk over its text.
//
//   build_text      paragraphs, runs and links
//   build_objects   what hangs in the text: pictures, text boxes, embedded objects, form controls
//   build_table     tables
//   build_shapes    drawings and groups, as VML within conditional comments
//
// A web page has no pages: each header is written once before the text; footnotes and footers follow it.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <unordered_set>

#include "engine/html/export/markup.h"

namespace kx {
class CFrame;
class CWpDocument;
struct ExportedPicture;
}  // namespace kx

namespace kx::html {

// Keeps a picture under a file name, and answers the address at which the page finds it. Each is asked once.
using LinkPicture = std::function<std::string(const ExportedPicture&, const std::string& name)>;

// With its head. Both may yield.
std::string buildHtmlFromDocument(CWpDocument& document, const LinkPicture& linkPicture);
// What its body would hold.
std::string BuildHtmlFragment(CWpDocument& document, const LinkPicture& linkPicture);

// What the builders share.
struct PageWriter {
    CWpDocument& document;
    const LinkPicture& keepPicture;
    HtmlTextBuffer out;
    int32_t layerCount = 0;
    bool isInDrawing = false;
    std::unordered_set<const CFrame*> writtenFrames;
    std::map<std::array<uint8_t, 16>, std::string> pictureAddresses;  // by ExportedPicture::id

    std::string linkPicture(const ExportedPicture& picture);
    // False for one that was written before: a damaged file may hang a frame in itself.
    bool claim(const CFrame& frame) { return writtenFrames.insert(&frame).second; }
};

}  // namespace kx::html
