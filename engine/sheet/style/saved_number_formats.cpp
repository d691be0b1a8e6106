#include "engine/sheet/style/saved_number_formats.h"

#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/locale.h"

namespace kx::sheet {

int32_t SavedNumberFormats::idOf(int32_t index) {
    const bool isBuiltIn = index < xlsLocale::builtinFormatCount;
    const bool isSpelledOut = m_spelledOut.contains(index);
    if (isBuiltIn ? !xlsLocale::isCurrencyBuiltin(index) : isSpelledOut) return index;

    const xlsStringBuffer& code = m_pools.getNumFormat(index).sourceText();
    if (isBuiltIn && !isSpelledOut) {
        // Without the code, an amount would be shown in the currency of the program that opens the file, and
        // aligned amounts as plain numbers.
        constexpr int32_t kFirstAccounting = 41;
        if (index >= kFirstAccounting || code.find(xlsLocale::currencySymbol) != code.npos)
            m_codes[index] = code;
        return index;
    }
    if (code.empty()) return 0;
    // A built-in format that the file defines anew has another index in the workbook.
    const auto same = std::ranges::find(m_spelledOut, code, &Codes::value_type::second);
    if (same != m_spelledOut.end()) return same->first;
    const auto [entry, isNew] = m_ids.try_emplace(index, 0);
    if (isNew) {
        while (m_spelledOut.contains(m_nextId)) ++m_nextId;
        entry->second = m_nextId++;
        m_codes[entry->second] = code;
    }
    return entry->second;
}

}  // namespace kx::sheet
