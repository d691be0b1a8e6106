// Names of the parts in a package, and the target addresses of relationships.
//
// A part name is the name of the part's item in the archive, without a slash at its start:
// "word/document.xml". It can be spelled in several ways: capital letters mean the same as small ones, and
// "%20" the same as a space.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// An address taken apart. One that cannot be read keeps what was found before the fault.
struct OpcUri {
    explicit OpcUri(std::string_view text);

    bool isValid = false;
    std::string scheme;  // "file" when the text names none
    std::string user;
    std::string password;
    std::string host;
    int port = -1;  // -1 for none
    std::string path;
    std::string fragment;
    std::string query;

    // The path without doubled slashes and, on the web, without "." and "..".
    std::string resolvedPath() const;
};

// Resolves an address within the package relative to the part that contains it.
std::string ResolvePartName(std::string_view sourcePart, std::string_view target);

// The same the other way round: how `sourcePart` names another part.
std::string RelativePartName(std::string_view sourcePart, std::string_view target);

// The part that holds the relationships of this one; of the package itself for an empty name. Empty when the
// part is such a part itself.
std::string getRelationshipPartUri(std::string_view part);
bool isRelationshipPart(std::string_view part);

// Equal for all spellings of a name, to look parts up by.
std::string PartKey(std::string_view part);
bool IsSamePart(std::string_view a, std::string_view b);

// For "word/media/a.png" these are "word/media/", "a.png", "png" and ".png". A part may have no extension.
std::string_view getDirectory(std::string_view part);
std::string_view getFileName(std::string_view part);
std::string_view getExtension(std::string_view part);
std::string_view getSuffix(std::string_view part);

}  // namespace kx
