// Loads the pictures, style sheets and frames of a page: from the parts of its message, or from files.
// Nothing is loaded from the network, and only regular files of limited size are read.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/html/mht/mime_reader.h"

namespace kx::html {

struct Resource {
    std::string location;  // the base of its relative references
    std::string bytes;
    std::string charset;  // empty when unknown
};

class PageSource {
public:
    // For pasted text: frames are not loaded, and pictures only by absolute paths.
    PageSource() = default;
    explicit PageSource(const std::string& pagePath);
    explicit PageSource(MhtDocument message) : m_message(std::move(message)) {}

    // Nothing when it cannot be loaded. `base` is the location of the resource with the reference.
    std::optional<Resource> load(std::string_view reference, const std::string& base) const;
    // A frame shows a file as text, so it may only load files in or below the folder of the first page.
    std::optional<Resource> loadFramedPage(std::string_view reference, const std::string& base) const;

private:
    std::optional<MhtDocument> m_message;
    std::string m_folder;  // without links, and with its last "/"
};

}  // namespace kx::html
