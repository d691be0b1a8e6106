/*
 * Builds the texts of cells from XML events: letters, runs with fonts, and how the text is read
 * aloud. XlsxSharedStringItem gathers one text, and take() gives it out and clears the state for
 * the next. SharedStringsHandler does so for each `si` and appends to the file's strings, keeping
 * a text with runs or sounds a second time under the same index. RichText::runsInCell later fills
 * in the font of runs that leave it to the cell.
 */
#include "engine/ooxml/xlsx_reader/rich_text.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/styles_part.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

constexpr size_t kStringsPerStep = 500;

}  // namespace

RichRuns RichText::runsInCell(uint16_t font) {
    const auto isLeftToCell = [](const RichRun& run) { return run.font == kFontOfCell; };
    if (!runs || std::ranges::none_of(*runs, isLeftToCell)) return runs;
    // Runs that leave the font to the cell differ with that font, so one copy is made for each and
    // shared by the cells that have it.
    RichRuns& own = runsInCells[font];
    if (!own) {
        std::vector<RichRun> all = *runs;
        for (RichRun& run : all)
            if (isLeftToCell(run)) run.font = font;
        own = std::make_shared<const std::vector<RichRun>>(std::move(all));
    }
    return own;
}

RichText XlsxSharedStringItem::take() {
    // A run that begins where the text ends covers no letters: with 5 letters, one at 5 goes.
    std::erase_if(m_runs, [&](const RichRun& run) { return run.start >= m_text.size(); });
    RichText result{RefString(m_text),
                    m_runs.empty() ? nullptr : std::make_shared<const std::vector<RichRun>>(m_runs)};
    // Nearly every text of some programs has properties for sounds that it lacks.
    if (!m_phonetics.runs.empty())
        result.phonetics = std::make_shared<const Phonetics>(std::move(m_phonetics));
    m_text.clear();
    m_runs.clear();
    m_phonetics = {};
    return result;
}

void XlsxSharedStringItem::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "t") return;
    if (name == "r") {
        m_hasRunFont = false;
    } else if (name == "rPh") {
        const AttributeReader attributes(event);
        m_phonetics.runs.push_back(
            {attributes.number("sb", 0).value_or(0), attributes.number("eb", 0).value_or(0), {}});
        // This is how a `t` within `rPh` is told from one with letters of the cell when it ends.
        event.data1 = kSounds;
    } else if (name == "phoneticPr") {
        for (const auto& [property, value] : event.attributes)
            m_phonetics.properties.emplace_back(property, value);
    } else if (name == "rPr") {
        // What `rPr` leaves out, such as the name or size, stays that of the workbook's first
        // font.
        m_font = {.name = m_pools.fonts[0].name, .height = m_pools.fonts[0].height};
        event.wantEnd = true;
    } else if (name == "color") {
        m_font.color = XlsxColorIndex(m_pools.palette, AttributeReader(event));
    } else {
        ReadFontProperty(name, AttributeReader(event), m_font);
    }
}

void XlsxSharedStringItem::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "t" && event.data1 == kSounds) {
        m_phonetics.runs.back().sounds = RefString(DecodeXstring(event.text));
    } else if (name == "t") {
        // Without this, a run that has no `rPr` would go on in the font of the run before. Letters
        // ahead of the first run need none.
        if (!m_hasRunFont && !m_runs.empty()) beginRun(RichText::kFontOfCell);
        m_text += DecodeXstring(event.text);
    } else if (name == "rPr") {
        m_hasRunFont = true;
        beginRun(m_pools.addFont(m_font));
    }
}

void XlsxSharedStringItem::beginRun(uint16_t font) {
    // Starts have 16 bits, so beyond 65535 letters the last run goes on to the end.
    if (m_text.size() > UINT16_MAX) return;
    // A run at the same start covered nothing, so the new one replaces it.
    if (!m_runs.empty() && m_runs.back().start == m_text.size()) m_runs.pop_back();
    m_runs.push_back({static_cast<uint16_t>(m_text.size()), font});
}

void SharedStringsHandler::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) != "si") return;
    HandChildrenTo(m_item, event);
    event.wantEnd = true;
}

void SharedStringsHandler::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) != "si") return;
    const RichText string = m_item.take();
    // The size before the push is the index of this string, so this must come first.
    if (string.runs || string.phonetics) m_richTexts.emplace(m_strings.size(), string);
    m_strings.push_back(string.text);
    if (m_strings.size() % kStringsPerStep == 0) YieldToNextTask();
}

}  // namespace kx::xlsx
