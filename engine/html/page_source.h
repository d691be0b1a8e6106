// Where the pictures, style sheets and frames of a page come from: the parts of its message, or the files
// around it. Nothing comes from the network, and no file is read that is not a regular one of bounded size.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/html/mht/mime_reader.h"

namespace kx::html {

struct Resource {
    std::string location;  // from which its own references start
    std::string bytes;
    std::string charset;  // empty when nobody says
};

class PageSource {
public:
    // Of text that was pasted: it has no frames, and pictures only by their whole paths.
    PageSource() = default;
    explicit PageSource(const std::string& pagePath);
    explicit PageSource(MhtDocument message) : m_message(std::move(message)) {}

    // Nothing when it cannot be had. `base` is the location of what refers to it.
    std::optional<Resource> load(std::string_view reference, const std::string& base) const;
    // A frame shows what it reads as text, so it may not reach above the folder of the first page.
    std::optional<Resource> loadFramedPage(std::string_view reference, const std::string& base) const;

private:
    std::optional<MhtDocument> m_message;
    std::string m_folder;  // without links, and with its last "/"
};

}  // namespace kx::html
