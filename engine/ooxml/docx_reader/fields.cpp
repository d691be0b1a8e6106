/*
 * Keeps the open fields of a paragraph as a stack, and reads the data of form fields. A field
 * collects its instruction after begin, shows its result after separate, and leaves the stack at
 * end. If it ends within another field's instruction, it is written into that as text between sign
 * characters. Text stays hidden while an open field is still in its instruction, or is a page
 * field, whose number replaces the text. Instructions are parsed for page fields only in headers
 * and footers.
 */
#include "engine/ooxml/docx_reader/fields.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/docx_reader/parts/values.h"

namespace kx::docx {

namespace {

using word::FieldSign;

constexpr Named<NumberFormat> kFormatSwitches[] = {{"roman", NumberFormat::lowerRoman},
                                                   {"ROMAN", NumberFormat::upperRoman}};

// ST_FFTextType, with the values of word::FormField::textType.
constexpr Named<uint8_t> kTextTypes[] = {
    {"number", 1}, {"date", 2}, {"currentDate", 3}, {"currentTime", 4}, {"calculated", 5}};

// Cuts the next word off the front of `text`: "PAGE \* roman" gives "PAGE", then "roman". When
// only separators are left, the word and `text` both become empty, which ends the loop in
// parseFieldInstruction.
std::string_view TakeWord(std::string_view& text) {
    constexpr std::string_view kSeparators = " \\*";
    text.remove_prefix(std::min(text.find_first_not_of(kSeparators), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kSeparators));
    text.remove_prefix(word.size());
    return word;
}

std::optional<PageField> parseFieldInstruction(std::string_view instruction) {
    // Only the name is put in lower case. The words after it keep theirs, because "roman" and
    // "ROMAN" choose different formats.
    std::string name(TakeWord(instruction));  // may have any case, since users can type it
    StrToLowerInPlace(name);
    if (name != "page" && name != "numpages") return std::nullopt;
    PageField field{.isCount = name == "numpages"};
    while (!instruction.empty())
        SetIfGiven(field.format, ValueOfName(kFormatSwitches, TakeWord(instruction)));
    return field;
}

}  // namespace

// Old programs wrote the start of a field twice, and its end once. The first one has no instruction, so all
// that follows it is text.
void OpenFields::begin(std::string character, bool isKept, std::optional<word::FormField> form) {
    // Without this, hideText would hold for the doubled field until an end that never comes, and
    // its text would stay hidden.
    if (!m_fields.empty() && !showsResult() && m_fields.back().instruction.empty()) {
        m_fields.back().isKept = false;
        m_fields.back().showsResult = true;
    }
    m_fields.push_back({.firstCharacter = std::move(character), .isKept = isKept, .form = std::move(form)});
}

std::optional<size_t> OpenFields::startOfCode() const {
    // The outermost field is first, so this finds the outermost one still in its instruction; the
    // fields before it show their results.
    const auto field = std::ranges::find(m_fields, false, &Field::showsResult);
    return field == m_fields.end() ? std::nullopt : std::optional(field->start);
}

void OpenFields::skipCode(int32_t mark, bool hasResult) {
    // The fields around the found one stay open. The replacement has an empty instruction, so
    // keptField returns nothing for it, and only its mark stands for the field.
    m_fields.erase(std::ranges::find(m_fields, false, &Field::showsResult), m_fields.end());
    if (hasResult) m_fields.push_back({.mark = mark, .showsResult = true});
}

void OpenFields::addHiddenText(std::string_view text) {
    if (!m_fields.empty())
        (showsResult() ? m_fields.back().hiddenResult : m_fields.back().instruction) += text;
}

void OpenFields::hideRunText(std::string_view text) {
    addHiddenText(text);
    // Repeats what addHiddenText has just put at the end of the instruction, so that
    // takeTextBehindInstruction can cut it off again. Text within nested fields is not noted.
    if (m_fields.size() == 1 && !showsResult()) m_fields.front().behindInstruction += text;
}

bool OpenFields::isPageNumber() const {
    return m_inHeaderFooter && !isEmpty() && parseFieldInstruction(m_fields.back().instruction);
}

std::string OpenFields::takeTextBehindInstruction() {
    if (isEmpty()) return {};
    Field& field = m_fields.front();
    // The first word of the hidden result is taken for the number, and goes with all before it: "-
    // 3 of" leaves " of". A result without letters or digits leaves nothing.
    if (field.page) {
        std::string text = std::exchange(field.hiddenResult, {});
        const auto number = std::ranges::find_if(text, IsAsciiAlnum);
        text.erase(text.begin(), std::find_if_not(number, text.end(), IsAsciiAlnum));
        return text;
    }
    if (field.showsResult) return {};
    // If other text was added to the instruction after that of the runs, the two no longer match
    // at the end, and nothing is taken. Otherwise "PAGE Hello" with "Hello" from a run becomes
    // "PAGE ", and "Hello" is returned.
    if (!field.instruction.ends_with(field.behindInstruction)) return {};
    field.instruction.resize(field.instruction.size() - field.behindInstruction.size());
    return std::exchange(field.behindInstruction, {});
}

void OpenFields::separate() {
    if (m_fields.empty()) return;
    Field& field = m_fields.back();
    field.showsResult = true;
    if (m_inHeaderFooter) field.page = parseFieldInstruction(field.instruction);
}

std::optional<PageField> OpenFields::end() {
    if (m_fields.empty()) return std::nullopt;
    // A field may end without a separator. This still parses its page instruction; after an
    // earlier call it gives the same, since later text goes to hiddenResult.
    separate();
    // Moved out before the pop, because `page` refers into it and is returned at the end.
    Field field = std::move(m_fields.back());
    const std::optional<PageField>& page = field.page;
    m_fields.pop_back();
    // From here the innermost field is the one around the ended one. If that is still in its
    // instruction, it takes in the whole inner field, result included.
    if (!isEmpty() && !showsResult()) {
        addHiddenText(static_cast<char>(FieldSign::begin) + field.instruction +
                      static_cast<char>(FieldSign::separator) + field.hiddenResult +
                      static_cast<char>(FieldSign::end));
        std::vector<std::string>& characters = m_fields.back().innerCharacters;
        // The ended field's own first character goes before those of the fields within it, which
        // is the order of the begin signs in the instruction.
        characters.push_back(std::move(field.firstCharacter));
        std::ranges::move(field.innerCharacters, std::back_inserter(characters));
    }
    // Asks only the fields that remain: a page number within an instruction, or within another
    // page field, does not become a field of the model.
    return hideText() ? std::nullopt : page;
}

std::optional<word::FileMark> OpenFields::keptField() const {
    // Needs an open field. Before separate there is nothing to keep, as hideText also counts the
    // innermost field itself; the same goes for page fields.
    const Field& field = m_fields.back();
    const bool isBlank = field.instruction.find_first_not_of(' ') == field.instruction.npos;
    if (!field.isKept || isBlank || hideText()) return std::nullopt;
    return word::FileMark{.kind = word::FileMark::Kind::field,
                          .content = field.instruction,
                          .fieldBegin = field.firstCharacter,
                          .innerBegins = field.innerCharacters,
                          .form = field.form};
}

std::optional<word::LinkTarget> OpenFields::linkTarget() const {
    std::string_view instruction = m_fields.back().instruction;
    std::string name(TakeWord(instruction));
    StrToLowerInPlace(name);
    // The sign is in the instruction once end has written an inner field into it. TakeWord
    // shortens only its own view, so ParseLinkTarget gets the full instruction.
    const bool hasFields = m_fields.back().instruction.find(char(FieldSign::begin)) != std::string::npos;
    if (name != "hyperlink" || hasFields || hideText()) return std::nullopt;
    return word::ParseLinkTarget(Utf8ToUtf16(m_fields.back().instruction));
}

std::vector<ContinuedField> OpenFields::continued() const {
    std::vector<ContinuedField> continued;
    for (const Field& field : m_fields)
        if (field.mark != 0 || field.link) continued.push_back({field.mark, field.link});
    return continued;
}

bool OpenFields::hideText() const {
    return std::ranges::any_of(m_fields, [](const Field& field) { return !field.showsResult || field.page; });
}

void FormField::startElement(ElementEvent& event) {
    using Type = word::FormField::Type;
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // Returns before m_data is created, so that a field with nothing but fldData does not become a
    // form field.
    if (name == "fldData") return;
    if (!m_data) m_data.emplace();
    word::FormField& form = *m_data;
    const auto number = [&] {
        return static_cast<uint16_t>(attributes.number("w:val", 0, UINT16_MAX).value_or(0));
    };
    // The type has to be set before "default", "checked" or "result" is read, since it decides
    // whether their value is a text, an on/off value or a number.
    if (name == "checkBox" || name == "ddList")
        form.type = name == "ddList" ? Type::dropDown : Type::checkBox;
    else if (name == "default" && form.type == Type::text)
        form.defaultText = attributes.wideText("w:val");
    else if (name == "default")
        form.byDefault = form.type == Type::checkBox ? ReadOnOff(attributes) : number();
    else if (name == "checked" || name == "result")
        form.chosen = form.type == Type::checkBox ? ReadOnOff(attributes) : number();
    else if (name == "listEntry")
        form.entries.push_back(attributes.wideText("w:val"));
    else if (name == "enabled")
        form.isEnabled = ReadOnOff(attributes);
    else if (name == "calcOnExit")
        form.recalculates = ReadOnOff(attributes);
    else if (name == "maxLength")
        form.longest = number();
    else if (name == "size")
        form.boxSize = number();
    else if (name == "type")
        SetIfGiven(form.textType, ValueOfName(kTextTypes, attributes.text("w:val")));
    else
        readText(name, attributes);
}

void FormField::readText(std::string_view name, const AttributeReader& attributes) {
    constexpr Named<std::u16string word::FormField::*> kTexts[] = {
        {"name", &word::FormField::name},
        {"format", &word::FormField::format},
        {"helpText", &word::FormField::help},
        {"statusText", &word::FormField::status},
        {"entryMacro", &word::FormField::entryMacro},
        {"exitMacro", &word::FormField::exitMacro}};
    if (const auto text = ValueOfName(kTexts, name)) (*m_data).*(*text) = attributes.wideText("w:val");
}

}  // namespace kx::docx
