/*
 * Sets and reads the optional text: a null pointer clears it, while a negative count gives an
 * empty text, not null.
 */
#include "engine/common/text/vx_string.h"

namespace kx {

void VxString::set(const char* text) {
    if (!text) return clear();
    m_text = text;
}

void VxString::set(const char* bytes, int count) {
    if (!bytes) return clear();
    m_text = std::string(bytes, count < 0 ? 0 : count);
}

int8_t VxString::at(int index) const {
    return index >= 0 && index < length() ? static_cast<int8_t>((*m_text)[index]) : int8_t{0};
}

}  // namespace kx
