#include "engine/pdf4/render/file_repair.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <set>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/characters.h"

namespace kx::pdf {

namespace {

constexpr std::string_view kWhiteSpace = " \t\r\n";

struct ObjectName {
    int32_t number = 0;
    int32_t generation = 0;

    std::string reference() const {
        return std::to_string(number) + " " + std::to_string(generation) + " R ";
    }
};

// Removes the number and the white space at the end of the text, and returns the number.
std::optional<int32_t> TakeLastNumber(std::string_view& text) {
    text = text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
    const std::string_view digits = text.substr(text.find_last_not_of("0123456789") + 1);
    text.remove_suffix(digits.size());
    int32_t number = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc()) return {};
    return number;
}

// Parses the text before the keyword "obj".
std::optional<ObjectName> NameBefore(std::string_view text) {
    const std::optional<int32_t> generation = TakeLastNumber(text), number = TakeLastNumber(text);
    if (!generation || !number) return {};
    return ObjectName{*number, *generation};
}

bool HasEntry(std::string_view object, std::string_view key, std::string_view name) {
    for (size_t at = object.find(key); at != object.npos; at = object.find(key, at + 1)) {
        std::string_view value = object.substr(at + key.size());
        value.remove_prefix(std::min(value.find_first_not_of(kWhiteSpace), value.size()));
        if (value.starts_with(name) && (value == name || !IsAsciiAlnum(value[name.size()]))) return true;
    }
    return false;
}

struct Remains {
    std::optional<ObjectName> catalog;
    std::vector<ObjectName> pages;  // in the order of the file
    int32_t highestNumber = 0;
    bool isProtected = false;
};

Remains FindRemains(std::string_view file) {
    constexpr std::string_view kKeyword = "obj";
    Remains remains;
    std::set<int32_t> pages;
    for (size_t at = file.find(kKeyword), end = 0; at != file.npos; at = end) {
        end = file.find(kKeyword, at + 1);
        const std::optional<ObjectName> name = NameBefore(file.substr(0, at));
        if (!name) continue;
        std::string_view object = file.substr(at, end - at);
        object = object.substr(0, object.find("stream"));
        remains.highestNumber = std::max(remains.highestNumber, name->number);
        remains.isProtected |= HasEntry(object, "/Filter", "/Standard");
        if (HasEntry(object, "/Type", "/Catalog")) remains.catalog = name;
        if (HasEntry(object, "/Type", "/Page") && pages.insert(name->number).second)
            remains.pages.push_back(*name);
    }
    return remains;
}

std::string ObjectOf(ObjectName name, const std::string& entries) {
    return std::to_string(name.number) + " 0 obj\n<<" + entries + ">>\nendobj\n";
}

}  // namespace

std::vector<std::string> EndingsForCutFile(std::string_view file) {
    const Remains remains = FindRemains(file);
    std::vector<std::string> endings;
    constexpr int32_t kLastObjectNumber = 8'388'607;  // ISO 32000-1 C.2
    if (remains.isProtected || remains.pages.empty() || remains.highestNumber > kLastObjectNumber)
        return endings;
    const ObjectName tree{remains.highestNumber + 1}, catalog{remains.highestNumber + 2};
    const auto add = [&](const std::string& objects, ObjectName root) {
        endings.push_back("\nendstream\nendobj\n" + objects + "trailer\n<</Size " +
                          std::to_string(catalog.number + 1) + " /Root " + root.reference() +
                          ">>\nstartxref\n0\n%%EOF\n");
    };
    if (remains.catalog) add({}, *remains.catalog);
    std::string kids;
    for (const ObjectName page : remains.pages) kids += page.reference();
    add(ObjectOf(tree,
                 "/Type /Pages /Count " + std::to_string(remains.pages.size()) + " /Kids [" + kids + "]") +
            ObjectOf(catalog, "/Type /Catalog /Pages " + tree.reference()),
        catalog);
    return endings;
}

void EraseTrailers(std::span<uint8_t> file) {
    constexpr std::string_view kKeyword = "trailer";
    const std::string_view text = AsText(file);
    for (size_t at = text.find(kKeyword); at != text.npos; at = text.find(kKeyword, at + 1)) {
        const size_t next = text.find_first_not_of(kWhiteSpace, at + kKeyword.size());
        if (next != text.npos && text[next] == '<') std::ranges::fill(file.subspan(at, kKeyword.size()), ' ');
    }
}

int32_t HighestObjectNumber(std::string_view part) { return FindRemains(part).highestNumber; }

}  // namespace kx::pdf
