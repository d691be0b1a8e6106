#include "engine/sheet/style/saved_number_formats.h"

#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/locale.h"

namespace kx::sheet {

int32_t SavedNumberFormats::idOf(int32_t index) {
    const bool isTaken = m_taken.contains(index);
    if (index < xlsLocale::builtinFormatCount && !xlsLocale::isCurrencyBuiltin(index)) return index;
    if (index >= xlsLocale::builtinFormatCount && isTaken) return index;

    const xlsStringBuffer& code = m_pools.getNumFormat(index).sourceText();
    if (index < xlsLocale::builtinFormatCount && !isTaken) {
        // Without the code, an amount would be shown in the currency of the program that opens the file.
        m_codes[index] = code;
        return index;
    }
    if (code.empty()) return 0;
    const auto [entry, isNew] = m_ids.try_emplace(index, 0);
    if (isNew) {
        while (m_taken.contains(m_nextId)) ++m_nextId;
        entry->second = m_nextId++;
        m_codes[entry->second] = code;
    }
    return entry->second;
}

}  // namespace kx::sheet
