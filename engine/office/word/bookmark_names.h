// The names of a document's bookmarks in a DOC file, where they have 40 characters at most.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace kx {
class CBookmarkList;
}  // namespace kx

namespace kx::word {

class BookmarkNames {
public:
    explicit BookmarkNames(const CBookmarkList& bookmarks);

    // The name in the file. It is the same for everything that fits.
    std::u16string_view inFile(std::u16string_view name) const;
    // The instruction of a field with the names in the file.
    std::u16string inInstruction(std::u16string instruction) const;

private:
    std::map<std::u16string, std::u16string, std::less<>> m_shortened;
};

}  // namespace kx::word
