// The codes of fields that have more than text: pictures, notes, or whole paragraphs and tables, which a
// letter shows under a condition. Nothing of a code is shown, and a save writes it again as it is. Most codes
// are text, so a part is only searched for one of these when it turns up.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace kx {
class OpcPackage;
}

namespace kx::docx {

struct DocxFieldCode {
    // Paragraphs and tables. The first and the last paragraph have only the runs with the code, up to the
    // character that separates it from the result, or ends the field.
    std::string markup;
    std::string instruction;   // its text, as in word::FileMark
    size_t lastParagraph = 0;  // where the paragraph in which it ends begins in the part; 0 for the first one
    size_t end = 0;
    bool hasResult = false;
};

// Whether an element of a run makes the code of a field more than text.
bool IsMoreThanText(std::string_view name);

class DocxFieldCodes {
public:
    explicit DocxFieldCodes(const OpcPackage& package) : m_package(package) {}

    // `start` is where the run with the field's first character begins. Nothing if the code does not end in
    // the same text, as in damaged files, or shares an element with other text.
    std::optional<DocxFieldCode> find(const std::string& partName, size_t start);

private:
    const OpcPackage& m_package;
    std::string m_partName;  // that was searched last
    std::string m_text;
    size_t m_searchedTo = 0;  // without finding an end: what begins before is not searched again
};

}  // namespace kx::docx
