// A form field, as in both Word formats: a text, a check box, or a drop-down list.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace kx::word {

struct FormField {
    enum class Type : uint8_t { text, checkBox, dropDown };

    Type type = Type::text;
    std::u16string name;
    bool isEnabled = true;
    bool recalculates = false;  // when the user leaves it
    std::u16string help;
    std::u16string status;
    std::u16string entryMacro;
    std::u16string exitMacro;

    // ---- Of a text
    // As in a DOC file: regular text, number, date, current date, current time, calculation.
    uint8_t textType = 0;
    uint16_t longest = 0;  // 0 for any length
    std::u16string defaultText;
    std::u16string format;

    // ---- Of the others
    uint16_t byDefault = 0;  // 1 for a checked box
    std::optional<uint16_t> chosen;
    uint16_t boxSize = 0;  // half points; 0 for the font size of the text
    std::vector<std::u16string> entries;

    // The text of a check box or a list. A text field shows the result of its field instead.
    std::u16string shownText() const {
        const size_t value = chosen.value_or(byDefault);
        if (type == Type::checkBox) return value != 0 ? u"☒" : u"☐";
        return type == Type::dropDown && value < entries.size() ? entries[value] : u"";
    }
    const char* instruction() const {
        return type == Type::text       ? " FORMTEXT "
               : type == Type::checkBox ? " FORMCHECKBOX "
                                        : " FORMDROPDOWN ";
    }
};

}  // namespace kx::word
