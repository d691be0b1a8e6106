// The pictures of a page. A picture that cannot be loaded or decoded keeps its size and is shown as missing;
// its address, or its bytes, are kept for the next save.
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
