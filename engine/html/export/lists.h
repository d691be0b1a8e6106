// The lists of a text as UL and OL. Each item is an LI with its paragraph in it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/html/export/markup.h"
#include "engine/html/export/paragraph_look.h"

namespace kx {
class CWpDocument;
struct CParaAttr;
struct CTextChar;
struct Paragraph;
}  // namespace kx

namespace kx::html {

struct ListItem {
    std::string_view tag;   // of its list
    std::string_view type;  // the list's attribute; empty for a marker that has no name
    std::string marker;     // as the page shows it, where the type does not say it all
    int32_t level = 0;
    int32_t number = 1;
    int32_t indent = 0;  // twips where its lines begin, besides those of the levels
    bool rightToLeft = false;
    bool isLabelInText = false;  // which is centred, for example
    const CTextChar* label = nullptr;
};

// Nothing for a paragraph that is in no list, or whose label would look or lie quite otherwise in HTML: that
// stays a part of the text.
std::optional<ListItem> FindListItem(const CWpDocument& document, const Paragraph& paragraph);

struct ItemPlace {
    int32_t indent = 0;  // from where its list begins
    bool beginsBox = false;
};

class OpenLists {
public:
    explicit OpenLists(HtmlTextBuffer& out) : m_out(out) {}

    // Goes on with the list of this item or begins it, and ends those that it is not in. A box around the
    // item is that of its outermost list.
    ItemPlace enter(const ListItem& item, const std::optional<ListBox>& box);
    void leaveAll() { leaveTo(0); }

private:
    struct List {
        std::string_view tag;
        std::string_view type;
        int32_t indent = 0;
        bool rightToLeft = false;
        int32_t nextNumber = 1;
    };

    int32_t indent() const { return m_open.empty() ? 0 : m_open.back().indent; }
    void leaveTo(size_t count);

    HtmlTextBuffer& m_out;
    std::vector<List> m_open;
    std::optional<ListBox> m_box;  // around the last item
    size_t m_endOfBoxStyle = 0;
    // Beside the items of all its lists, which are in one box only if that is the same.
    int32_t m_roomInBox = 0;
};

}  // namespace kx::html
