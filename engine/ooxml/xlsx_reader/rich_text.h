// The texts of cells (ECMA-376 18.4): plain, or in runs with fonts of their own.
#pragma once

#include "engine/ooxml/xlsx_reader/xlsx_reader.h"

namespace kx::xlsx {

// Gets the children of `si` or `is`. The fonts of runs go into the workbook's pool.
class XlsxSharedStringItem : public ElementHandler {
public:
    explicit XlsxSharedStringItem(sheet::StylePools& pools) : m_pools(pools) {}

    // What has been read since the last call.
    RichText take();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    enum Within : intptr_t { kText, kSounds };

    void beginRun(uint16_t font);

    sheet::StylePools& m_pools;
    std::u16string m_text;
    std::vector<sheet::RichRun> m_runs;
    bool m_hasRunFont = false;
    sheet::xlsFont m_font;
    Phonetics m_phonetics;
};

class SharedStringsHandler : public ElementHandler {
public:
    explicit SharedStringsHandler(XlsxWorkbook& file)
        : m_strings(file.sharedStrings), m_richTexts(file.richTexts), m_item(file.workbook) {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    HeapVector<RefString>& m_strings;
    std::map<size_t, RichText>& m_richTexts;
    XlsxSharedStringItem m_item;
};

}  // namespace kx::xlsx
