#include "engine/ooxml/docx_reader/fields.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/parts/values.h"

namespace kx::docx {

namespace {

constexpr Named<NumberFormat> kFormatSwitches[] = {{"roman", NumberFormat::lowerRoman},
                                                   {"ROMAN", NumberFormat::upperRoman}};

std::string_view TakeWord(std::string_view& text) {
    constexpr std::string_view kSeparators = " \\*";
    text.remove_prefix(std::min(text.find_first_not_of(kSeparators), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kSeparators));
    text.remove_prefix(word.size());
    return word;
}

std::optional<PageField> parseFieldInstruction(std::string_view instruction) {
    const std::string_view name = TakeWord(instruction);
    if (name != "PAGE" && name != "NUMPAGES") return std::nullopt;
    PageField field{.isCount = name == "NUMPAGES"};
    while (!instruction.empty())
        SetIfGiven(field.format, ValueOfName(kFormatSwitches, TakeWord(instruction)));
    return field;
}

}  // namespace

void OpenFields::begin(std::string character, bool isKept) {
    if (!isEmpty() && !showsResult()) m_fields.back().isKept = false;
    m_fields.push_back({std::move(character), isKept});
}

void OpenFields::addInstruction(std::string_view text) {
    if (!m_fields.empty()) m_fields.back().instruction += text;
}

void OpenFields::separate() {
    if (m_fields.empty()) return;
    Field& field = m_fields.back();
    field.showsResult = true;
    if (m_inHeaderFooter) field.page = parseFieldInstruction(field.instruction);
}

std::optional<PageField> OpenFields::end() {
    if (m_fields.empty()) return std::nullopt;
    separate();
    const std::optional<PageField> page = m_fields.back().page;
    m_fields.pop_back();
    return hideText() ? std::nullopt : page;
}

std::optional<word::FileMark> OpenFields::keptField() const {
    const Field& field = m_fields.back();
    const bool isBlank = field.instruction.find_first_not_of(' ') == field.instruction.npos;
    if (!field.isKept || isBlank || hideText()) return std::nullopt;
    return word::FileMark{word::FileMark::Kind::field, field.instruction, field.firstCharacter, {}};
}

std::vector<int32_t> OpenFields::marks() const {
    std::vector<int32_t> marks;
    for (const Field& field : m_fields)
        if (field.mark != 0) marks.push_back(field.mark);
    return marks;
}

bool OpenFields::hideText() const {
    return std::ranges::any_of(m_fields, [](const Field& field) { return !field.showsResult || field.page; });
}

std::u16string FormField::shownText() const {
    const int32_t value = m_chosen.value_or(m_default.value_or(0));
    if (m_isCheckBox) return value ? u"☒" : u"☐";
    return value < std::ssize(m_entries) ? m_entries[static_cast<size_t>(value)] : u"";
}

void FormField::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    m_hasData = true;
    m_isCheckBox |= name == "checkBox";
    if (name == "default" || name == "checked" || name == "result") {
        (name == "default" ? m_default : m_chosen) =
            m_isCheckBox ? std::optional<int32_t>(ReadOnOff(attributes)) : attributes.number("w:val", 0);
    } else if (name == "listEntry") {
        m_entries.push_back(attributes.wideText("w:val"));
    }
}

}  // namespace kx::docx
