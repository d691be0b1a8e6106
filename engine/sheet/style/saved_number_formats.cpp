#include "engine/sheet/style/saved_number_formats.h"

#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/locale.h"

namespace kx::sheet {

int32_t SavedNumberFormats::idOf(int32_t index) {
    const xlsStringBuffer& code = m_pools.getNumFormat(index).sourceText();
    if (index < xlsLocale::builtinFormatCount) {
        // Without its code, an amount would take the currency of whoever opens the file.
        if (xlsLocale::isCurrencyBuiltin(index)) m_codes[index] = code;
        return index;
    }
    if (code.empty()) return 0;
    const auto [entry, isNew] =
        m_ids.try_emplace(index, StylePools::kFirstUserFormat + static_cast<int32_t>(m_ids.size()));
    if (isNew) m_codes[entry->second] = code;
    return entry->second;
}

}  // namespace kx::sheet
