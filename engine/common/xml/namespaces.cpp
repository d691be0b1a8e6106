/*
 * Translates between namespace addresses and their usual prefixes by searching one constant table
 * in either direction; the first match wins. Apart from the table, addresses of the strict form
 * are rewritten to the usual ones by inserting a year and renaming two endings. A caller that
 * compares or looks up addresses from a strict file has to rewrite them first, since the table
 * holds only the usual form.
 */
#include "engine/common/xml/namespaces.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace kx {

namespace {

constexpr std::string_view kStrict = "http://purl.oclc.org/ooxml/";

struct Namespace {
    std::string_view prefix;
    std::string_view address;
};

#define OFFICE_SCHEMA "http://schemas.openxmlformats.org/"
#define WORD_SCHEMA "http://schemas.microsoft.com/office/word/"
// The order matters where an address occurs twice: "mc" and "ve" share one, so a search by address
// gives "mc" unless the caller prefers "ve".
constexpr Namespace kNamespaces[] = {
    {"a", OFFICE_SCHEMA "drawingml/2006/main"},
    {"c", OFFICE_SCHEMA "drawingml/2006/chart"},
    {"cp", OFFICE_SCHEMA "package/2006/metadata/core-properties"},
    {"dc", "http://purl.org/dc/elements/1.1/"},
    {"dcmitype", "http://purl.org/dc/dcmitype/"},
    {"dcterms", "http://purl.org/dc/terms/"},
    {"dgm", OFFICE_SCHEMA "drawingml/2006/diagram"},
    {"m", OFFICE_SCHEMA "officeDocument/2006/math"},
    {"mc", OFFICE_SCHEMA "markup-compatibility/2006"},
    {"o", "urn:schemas-microsoft-com:office:office"},
    {"p", OFFICE_SCHEMA "presentationml/2006/main"},
    {"pic", OFFICE_SCHEMA "drawingml/2006/picture"},
    {"r", OFFICE_SCHEMA "officeDocument/2006/relationships"},
    {"sl", OFFICE_SCHEMA "schemaLibrary/2006/main"},
    {"tv", OFFICE_SCHEMA "tavlo/2012/main"},
    {"v", "urn:schemas-microsoft-com:vml"},
    {"ve", OFFICE_SCHEMA "markup-compatibility/2006"},
    {"vt", OFFICE_SCHEMA "officeDocument/2006/docPropsVTypes"},
    {"w", OFFICE_SCHEMA "wordprocessingml/2006/main"},
    {"w10", "urn:schemas-microsoft-com:office:word"},
    {"w14", WORD_SCHEMA "2010/wordml"},
    {"w15", WORD_SCHEMA "2012/wordml"},
    {"w16", WORD_SCHEMA "2018/wordml"},
    {"w16cex", WORD_SCHEMA "2018/wordml/cex"},
    {"w16cid", WORD_SCHEMA "2016/wordml/cid"},
    {"w16se", WORD_SCHEMA "2015/wordml/symex"},
    {"wne", WORD_SCHEMA "2006/wordml"},
    {"wp", OFFICE_SCHEMA "drawingml/2006/wordprocessingDrawing"},
    {"wp14", WORD_SCHEMA "2010/wordprocessingDrawing"},
    {"wpc", WORD_SCHEMA "2010/wordprocessingCanvas"},
    {"wpg", WORD_SCHEMA "2010/wordprocessingGroup"},
    {"wpi", WORD_SCHEMA "2010/wordprocessingInk"},
    {"wps", WORD_SCHEMA "2010/wordprocessingShape"},
    {"xdr", OFFICE_SCHEMA "drawingml/2006/spreadsheetDrawing"},
    {"xsi", "http://www.w3.org/2001/XMLSchema-instance"},
};

}  // namespace

// The result points into the constant table, so it stays valid for the whole run of the program.
std::string_view NamespaceOf(std::string_view prefix) {
    const auto* known = std::ranges::find(kNamespaces, prefix, &Namespace::prefix);
    return known == std::end(kNamespaces) ? std::string_view() : known->address;
}

std::optional<std::string_view> UsualPrefixOf(std::string_view address, std::string_view preferred) {
    // This returns the caller's own view, not one into the table, so it lives only as long as the
    // text behind `preferred`.
    if (!preferred.empty() && NamespaceOf(preferred) == address) return preferred;
    const auto* known = std::ranges::find(kNamespaces, address, &Namespace::address);
    return known == std::end(kNamespaces) ? std::nullopt : std::optional(known->prefix);
}

std::string UsualAddress(std::string_view address) {
    // "http://purl.oclc.org/ooxml/drawingml/main"
    if (!address.starts_with(kStrict)) return std::string(address);
    const std::string_view rest = address.substr(kStrict.size());
    // Without a slash, find gives npos and the minimum takes the whole rest as the subject; the
    // year then ends the address.
    const size_t subject = std::min(rest.find('/'), rest.size());
    std::string usual = OFFICE_SCHEMA + std::string(rest.substr(0, subject)) + "/2006";
    // The rest still has its slash in front: "drawingml/main" becomes "drawingml/2006/main".
    usual += rest.substr(subject);
    constexpr std::pair<std::string_view, std::string_view> kRenamed[] = {
        {"extendedProperties", "extended-properties"}, {"customProperties", "custom-properties"}};
    // Only the end of the address is compared, after the year is in:
    // "officeDocument/extendedProperties" ends up as "officeDocument/2006/extended-properties".
    for (const auto& [strict, name] : kRenamed)
        if (usual.ends_with(strict)) usual.replace(usual.size() - strict.size(), strict.size(), name);
    return usual;
}

#undef OFFICE_SCHEMA
#undef WORD_SCHEMA

}  // namespace kx
