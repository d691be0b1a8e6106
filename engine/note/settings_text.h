// The few values of a note's settings part that are wanted of a closed note. The part is scanned as text, so
// that a change leaves all the rest byte for byte.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx::note {

// Notes hold at most this many bytes of a password; a longer one is cut between two characters.
std::string_view StoredPassword(std::string_view password);

// The number in the `tv:val` of the first such element, as "tv:Totalpages"; 0 without one.
int32_t SettingValue(std::string_view settings, std::string_view element);

bool IsLocked(std::string_view settings);
bool IsPasswordOf(std::string_view settings, std::string_view password);
// Locks with the password, or unlocks with an empty one. False, and no change, without a password element.
bool PatchNoteLockText(std::string& settings, std::string_view password);

}  // namespace kx::note
