/*
 * Takes addresses apart and converts between the spellings of part names. OpcUri runs a
 * table-driven machine over the text, with first states chosen by a look ahead, and then tidies
 * the pieces. The functions for part names work on plain text: ResolvePartName and
 * RelativePartName turn a target into a full name and back, and PartKey brings all spellings to
 * one form for lookups.
 */
#include "engine/ooxml/package/part_name.h"

#include <algorithm>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/common/stream/local_path.h"
#include "engine/common/text/characters.h"

namespace kx {

namespace {

// Reading an address is a machine with a state for each of its pieces: the next state follows from the
// present one and the kind of the character, which then belongs to the new state's piece.
enum State : uint8_t {
    kStop,  // also the start
    kScheme,
    kColon,
    kSlash,
    kAuthority,
    kUser,
    kPassword,
    kHost,
    kPath,
    kFragment,
    kQuery,
    kPort,
    // The states above index the rows of kNext and the pieces in OpcUri, so a new one needs a
    // place in all three, in the same order. Those below are only entries of the table, replaced
    // before the next step.
    kStateCount,
    // Chosen for each address, by what follows its first ":/".
    kFirstOther,
    kFirstDigit,
    kFirstOfAuthority,
};

// The order is that of the columns in kNext.
enum Kind { kOther, kDigit, kKindSlash, kKindColon, kAt, kHash, kQuestion, kKindCount };

constexpr uint8_t kNext[kStateCount][kKindCount] = {
    // other, digit, "/", ":", "@", "#", "?"
    {kFirstOther, kFirstDigit, kPath, kStop, kStop, kStop, kStop},
    {kScheme, kScheme, kStop, kColon, kStop, kStop, kStop},
    {kPath, kPath, kSlash, kStop, kStop, kStop, kStop},
    {kPath, kPath, kAuthority, kStop, kStop, kStop, kStop},
    {kFirstOfAuthority, kFirstOfAuthority, kAuthority, kPassword, kHost, kStop, kStop},
    {kUser, kUser, kUser, kPassword, kHost, kUser, kUser},
    {kPassword, kPassword, kPassword, kPassword, kHost, kPassword, kPassword},
    {kHost, kHost, kPath, kPort, kHost, kFragment, kQuery},
    {kPath, kPath, kPath, kPath, kPath, kFragment, kQuery},
    {kFragment, kFragment, kFragment, kFragment, kFragment, kFragment, kQuery},
    {kQuery, kQuery, kQuery, kQuery, kQuery, kQuery, kQuery},
    {kStop, kPort, kPath, kStop, kStop, kStop, kStop},
};

Kind KindOf(char c) {
    if (c >= '0' && c <= '9') return kDigit;
    switch (c) {
        case '/':
            return kKindSlash;
        case ':':
            return kKindColon;
        case '@':
            return kAt;
        case '#':
            return kHash;
        case '?':
            return kQuestion;
        default:
            return kOther;
    }
}

struct FirstStates {
    State other = kPath;
    State digit = kPath;
    State authority = kUser;
};

FirstStates FirstStatesOf(std::string_view text) {
    size_t schemeEnd = text.find(":/");
    if (schemeEnd == 1) return {};  // a drive: the whole text is a path
    if (schemeEnd == std::string_view::npos) {
        return text.find(':') == std::string_view::npos ? FirstStates{} : FirstStates{kScheme, kStop, kUser};
    }
    std::string_view authority = text.substr(schemeEnd + 1);
    authority.remove_prefix(std::min(authority.find_first_not_of('/'), authority.size()));
    authority = authority.substr(0, authority.find('/'));
    if (authority.empty() || authority.find('@') != std::string_view::npos) return {kScheme, kStop, kUser};
    bool isFile = text.starts_with("file") || text.find("///", schemeEnd) != std::string_view::npos;
    return {kScheme, kStop, isFile ? kPath : kHost};
}

void DropFirst(std::string& text, std::string_view characters) {
    if (!text.empty() && characters.find(text[0]) != std::string_view::npos) text.erase(0, 1);
}

// Empty segments are left out, so "/a//b/" gives "a" and "b". The results are views into `path`,
// whose text must outlive them.
std::vector<std::string_view> Segments(std::string_view path) {
    std::vector<std::string_view> segments;
    while (!path.empty()) {
        size_t end = std::min(path.find('/'), path.size());
        if (end > 0) segments.push_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return segments;
}

// Without "." and "..", which takes away the segment before it.
std::vector<std::string_view> ResolvedSegments(std::string_view path) {
    // A ".." with nothing before it is ignored: "../../a" gives "a", and no name leads out of the
    // package.
    std::vector<std::string_view> resolved;
    for (std::string_view segment : Segments(path)) {
        if (segment == ".") continue;
        if (segment != "..")
            resolved.push_back(segment);
        else if (!resolved.empty())
            resolved.pop_back();
    }
    return resolved;
}

}  // namespace

OpcUri::OpcUri(std::string_view text) {
    FirstStates first = FirstStatesOf(text);
    std::string unused, portText;
    // In the order of State. Separators between scheme and authority go to `unused`.
    std::string* pieces[kStateCount] = {&unused,   &scheme, &unused, &unused,   &unused, &user,
                                        &password, &host,   &path,   &fragment, &query,  &portText};
    uint8_t state = kStop;
    size_t read = 0;
    for (; read < text.size(); ++read) {
        state = kNext[state][KindOf(text[read])];
        if (state == kFirstOther)
            state = first.other;
        else if (state == kFirstDigit)
            state = first.digit;
        else if (state == kFirstOfAuthority)
            state = first.authority;
        if (state == kStop) break;
        *pieces[state] += text[read];
    }
    if (!portText.empty()) port = ParseDecimal(portText);
    // A stop at one of the last two characters is tolerated: with ten characters and a stop at
    // index 8, 8 + 2 >= 10 holds.
    isValid = !text.empty() && read + 2 >= text.size();
    if (scheme.empty()) scheme = "file";
    if (!isValid) return;

    // The character that led into a piece was stored with it, as in ":p" and "@h", and is taken
    // off here.
    DropFirst(password, ":");
    DropFirst(fragment, "#");
    DropFirst(query, "?");
    DropFirst(host, "@");
    DropFirst(path, "@:");
    if (path.empty()) path = "/";
    // A bare drive "C:" becomes its root "C:/".
    if (path.size() == 2 && path[1] == ':') path += '/';
    bool isDrive = path.size() > 1 && path[1] == ':';
    bool hasSchemeAndSlash = first.other == kScheme && text.find(":/") != std::string_view::npos;
    if (hasSchemeAndSlash && path[0] != '/' && !isDrive) path.insert(0, "/");
}

std::string OpcUri::resolvedPath() const {
    std::string resolved = path;
    if (path.starts_with('/') && scheme != "file") {
        resolved.clear();
        for (std::string_view segment : ResolvedSegments(path)) resolved.append("/").append(segment);
        // The segments do not show whether the path ended in a slash, so it is added again:
        // "/a/./b/../c/" gives "/a/c/".
        if (resolved.empty() || path.ends_with('/')) resolved += '/';
    }
    auto isSecondSlash = [](char before, char c) { return before == '/' && (c == '/' || c == '\\'); };
    resolved.erase(std::unique(resolved.begin(), resolved.end(), isSecondSlash), resolved.end());
    return resolved;
}

// "../media/a.png" in "ppt/slides/slide1.xml" becomes "ppt/slides/../media/a.png" and then
// "ppt/media/a.png". A target with a slash at its start counts from the root of the package, and a
// fragment or query is cut off first.
std::string ResolvePartName(std::string_view sourcePart, std::string_view target) {
    target = target.substr(0, target.find_first_of("#?"));
    bool isAbsolute = target.starts_with('/');
    std::string whole = isAbsolute ? std::string() : std::string(getDirectory(sourcePart));
    whole += target;
    std::ranges::replace(whole, '\\', '/');
    std::string name;
    for (std::string_view segment : ResolvedSegments(whole)) {
        if (!name.empty()) name += '/';
        name += segment;
    }
    return name;
}

std::string RelativePartName(std::string_view sourcePart, std::string_view target) {
    std::string_view from = getDirectory(sourcePart);
    // Drops the folders that both names share, then goes up once for each one left. From
    // "ppt/slides/slide1.xml" to "ppt/media/a.png", "ppt/" goes, "slides/" gives "../", and the
    // result is "../media/a.png". The slash is compared too, so "slide/" does not match "slides/".
    for (size_t slash; (slash = from.find('/')) != std::string_view::npos;) {
        if (target.substr(0, slash + 1) != from.substr(0, slash + 1)) break;
        from.remove_prefix(slash + 1);
        target.remove_prefix(slash + 1);
    }
    std::string name;
    for (char c : from) {
        if (c == '/') name += "../";
    }
    return name.append(target);
}

bool isRelationshipPart(std::string_view part) {
    return part.find("_rels") != std::string_view::npos &&
           getFileName(part).find(".rels") != std::string_view::npos;
}

// "word/document.xml" gives "word/_rels/document.xml.rels", and the empty name of the package
// gives "_rels/.rels".
std::string getRelationshipPartUri(std::string_view part) {
    if (isRelationshipPart(part)) return {};
    std::string name(getDirectory(part));
    return name.append("_rels/").append(getFileName(part)).append(".rels");
}

std::string PartKey(std::string_view part) {
    // Decoding comes first, so that a capital letter written as "%41" is made small as well.
    std::string key = DecodePercents(part);
    StrToLowerInPlace(key);
    return key;
}

bool IsSamePart(std::string_view a, std::string_view b) { return a == b || PartKey(a) == PartKey(b); }

// Without a slash, rfind returns npos, and npos + 1 wraps to 0: the directory is empty and the
// file name is the whole text.
std::string_view getDirectory(std::string_view part) { return part.substr(0, part.rfind('/') + 1); }
std::string_view getFileName(std::string_view part) { return part.substr(part.rfind('/') + 1); }
std::string_view getExtension(std::string_view part) {
    std::string_view name = getFileName(part);
    size_t dot = name.rfind('.');
    return dot == std::string_view::npos ? std::string_view() : name.substr(dot + 1);
}
std::string_view getSuffix(std::string_view part) {
    std::string_view extension = getExtension(part);
    // The negation adds 1 for the dot when there is an extension. "a/b.png" is cut at 7 - 3 - 1 =
    // 3.
    return part.substr(part.size() - extension.size() - !extension.empty());
}

}  // namespace kx
