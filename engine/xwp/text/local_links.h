// Links of a web page to other files on this device. While the page is open they name the whole path, so that
// the app can open them. In a file that may go elsewhere, they lead from the file's own folder.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

class CHyperlink;
class CWpDocument;

// While the page is saved as the file at `path`.
class LinksFromFolder {
public:
    LinksFromFolder(const CWpDocument& document, std::string_view path);
    ~LinksFromFolder();

    LinksFromFolder(const LinksFromFolder&) = delete;
    LinksFromFolder& operator=(const LinksFromFolder&) = delete;

private:
    std::vector<std::pair<CHyperlink*, RefString>> m_wholePaths;
};

}  // namespace kx
