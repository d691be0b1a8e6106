// The pictures of a page. One that cannot be had or decoded keeps its room and shows as missing; its address,
// or its bytes, stay for the next save.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/convert/converter.h"

namespace kx {
class CFrame;
}

namespace kx::html {

void convertImageElement(const Node& image);

// Each reference is read once.
const HtmlImporter::HtmlImagePicture& getOrCreateHtmlPicture(HtmlConverter& page, std::string_view reference);
// In the line, at the origin.
std::unique_ptr<CFrame> newPictureFrame(CWpDocument& document, const HtmlImporter::HtmlImagePicture& picture,
                                        VxPoint twips);

}  // namespace kx::html
