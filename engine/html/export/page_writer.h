// A word-processor document as HTML, written in one walk over its text.
//
//   build_text      paragraphs, runs and links
//   build_objects   anchored frames: pictures, text boxes, embedded objects, form controls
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
class CLine;
class CPage;
class CWpDocument;
struct ExportedPicture;
}  // namespace kx

namespace kx::html {

// Stores a picture under a file name, and returns its address for the page. Called once for each picture.
using LinkPicture = std::function<std::string(const ExportedPicture&, const std::string& name)>;

// A complete page. Both functions may yield.
std::string buildHtmlFromDocument(CWpDocument& document, const LinkPicture& linkPicture);
// Only the content of its body.
std::string BuildHtmlFragment(CWpDocument& document, const LinkPicture& linkPicture);

// Data shared by the functions in this folder.
struct PageWriter {
    CWpDocument& document;
    const LinkPicture& keepPicture;
    HtmlTextBuffer out;
    int32_t layerCount = 0;
    bool isInDrawing = false;
    std::unordered_set<const CFrame*> writtenFrames;
    // The frames on a page without an anchor, by the first line of the paragraph before which they go.
    std::multimap<const CLine*, CFrame*> looseFrames;
    // The pictures that whole pages consist of. What was drawn on such a page stays on its picture.
    std::map<const CPage*, const CFrame*> pagePictures;
    std::map<std::array<uint8_t, 16>, std::string> pictureAddresses;  // by ExportedPicture::id

    std::string linkPicture(const ExportedPicture& picture);
    // Returns false for a frame that was written before: in a damaged file, a frame may be anchored in
    // itself.
    bool claim(const CFrame& frame) { return writtenFrames.insert(&frame).second; }
};

}  // namespace kx::html
