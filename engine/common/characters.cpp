/*
 * Lowercases ASCII letters in place; other bytes stay as they are.
 */
#include "engine/common/characters.h"

namespace kx {

void StrToLowerInPlace(std::string& text) {
    for (char& c : text) c = static_cast<char>(ToLowerCode(c));
}

}  // namespace kx
