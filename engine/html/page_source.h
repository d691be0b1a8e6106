// Loads the pictures, style sheets and frames of a page: from the parts of its message, or from files.
// Nothing is loaded from the network, and only regular files of limited size are read.
//
// A page comes from strangers, and what it loads goes along when the document is saved and sent on. So it gets
// no file that does not belong to it, wherever its references and symbolic links lead.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/html/mht/message_rest.h"
#include "engine/html/mht/mime_reader.h"

namespace kx::html {

struct Resource {
    std::string location;  // the base of its relative references
    std::string bytes;
    std::string charset;  // empty when unknown
};

class PageSource {
public:
    // Loads no files.
    PageSource() = default;
    // A page in a file: its folder and the one above belong to it, with all below them.
    explicit PageSource(const std::string& pagePath);
    // Pasted text: the folders of the clipboard belong to it.
    static PageSource ofClipboard();
    explicit PageSource(MhtDocument message)
        : m_message(std::move(message)), m_isLoaded(m_message->parts().size()) {}

    // Returns the pages of a message one after the other, with the photos that stand between them or behind
    // them. Empty after the last one, and for files.
    std::optional<Resource> loadNextPage();
    // Nothing when it cannot be loaded. `base` is the location of the resource with the reference.
    std::optional<Resource> load(std::string_view reference, const std::string& base);
    // The same for a frame, which shows no other files than web pages.
    std::optional<Resource> loadFramedPage(std::string_view reference, const std::string& base);

    // What the message has besides all that was loaded.
    MessageRest rest() const;

private:
    Resource loadPart(size_t index);
    bool isInPage(const MimePart& part) const;
    // Empty when the file does not belong to the page.
    std::string findFile(std::string_view reference, const std::string& base) const;
    std::optional<Resource> loadPhotosBefore(size_t end);

    std::optional<MhtDocument> m_message;
    std::vector<bool> m_isLoaded;  // of its parts
    size_t m_nextPage = 0;
    size_t m_photosEnd = 0;  // the part up to which they were returned
    std::vector<std::string> m_folders;  // whose files belong to the page, with all below them
};

}  // namespace kx::html
