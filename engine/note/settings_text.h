// Reads and changes a few values in the settings part of a closed note. The part is handled as text, so that
// a change leaves all other bytes as they are.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx::note {

// The part of a password that notes store: a longer one is cut, between two characters.
std::string_view StoredPassword(std::string_view password);

// The number in the `tv:val` of the first such element, as "tv:Totalpages"; 0 without one.
int32_t SettingValue(std::string_view settings, std::string_view element);

bool IsLocked(std::string_view settings);
bool IsPasswordOf(std::string_view settings, std::string_view password);
// Locks with the password, or unlocks with an empty one. Returns false, and changes nothing, without a
// password element.
bool PatchNoteLockText(std::string& settings, std::string_view password);

}  // namespace kx::note
