// A field of a form as both Word formats have it: a text, a check box, or a list to choose from.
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
    bool recalculates = false;  // when it is left
    std::u16string help;
    std::u16string status;
    std::u16string entryMacro;
    std::u16string exitMacro;

    // ---- Of a text
    uint8_t textType = 0;  // as in a DOC file: of any kind, number, date, current date, current time, result
    uint16_t longest = 0;  // 0 for any length
    std::u16string defaultText;
    std::u16string format;

    // ---- Of the others
    uint16_t byDefault = 0;  // 1 for a box that is checked
    std::optional<uint16_t> chosen;
    uint16_t boxSize = 0;  // half points; 0 for that of the text
    std::vector<std::u16string> entries;

    // What a check box or a list shows. A text is the result of its field.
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
