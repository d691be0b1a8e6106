// Styles that say the whole format of an attribute, for paragraphs and text without a named style. A file
// that was saved before has such styles: they are found by their format, and new ones get other names.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace kx {
class XmlElementNode;
}

namespace kx::docx_writer {

class FormatStyles {
public:
    // What their ids and names begin with.
    struct Names {
        std::string id, name;
    };
    struct Style {
        std::string id, name;
        std::string format;  // the element with its properties
    };

    // `inFile` is the styles part of the file; empty for none.
    FormatStyles(Names names, std::string_view inFile);

    // The id of the style for an attribute. `write` adds the element with its properties.
    std::string find(int32_t attrIndex, const std::function<void(XmlElementNode&)>& write);
    // Those that the file does not have.
    const std::vector<Style>& added() const { return m_added; }

private:
    const Names m_names;
    std::set<std::string, std::less<>> m_taken;     // ids and names of the file
    std::map<std::string, std::string> m_byFormat;  // the ids
    std::map<int32_t, std::string> m_byAttribute;
    std::vector<Style> m_added;
    int32_t m_last = 0;
};

}  // namespace kx::docx_writer
