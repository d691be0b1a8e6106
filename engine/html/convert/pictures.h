// The pictures of a page. One that cannot be loaded or decoded is shown as missing: by the words that the
// page has for it, which take no more room than they need, or else in its size. That, with its address or its
// bytes, is kept for the next save.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/convert/converter.h"

namespace kx {
class CFrame;
}

namespace kx::html {

void convertImageElement(const Node& image);

// Each picture is loaded only once.
const HtmlImporter::HtmlImagePicture& getOrCreateHtmlPicture(HtmlConverter& page, std::string_view reference);
// Inline, at the origin.
std::unique_ptr<CFrame> newPictureFrame(CWpDocument& document, const HtmlImporter::HtmlImagePicture& picture,
                                        VxPoint twips);

}  // namespace kx::html
