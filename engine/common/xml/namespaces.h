// The namespaces of office files. Programs may give them any prefixes; our code and most files use these.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace kx {

// "w" gives "http://schemas.openxmlformats.org/wordprocessingml/2006/main". Empty for an unknown prefix.
std::string_view NamespaceOf(std::string_view prefix);
// The prefix for a namespace: `preferred` if that is one of its usual ones. Nothing for another namespace,
// and for those that parts declare without a prefix.
std::optional<std::string_view> UsualPrefixOf(std::string_view address, std::string_view preferred = {});

// The strict form of a file has other addresses for its namespaces and relationships. Returns the one that
// all programs know; any other address as it is.
std::string UsualAddress(std::string_view address);

}  // namespace kx
