// Mends faults of fonts for which the core would show no text, or the letters on top of each other.
//
// Programs write the fonts behind the pages, so a file that was cut short has lost them. Their text gets
// another font, which suits most Latin text. And some programs give Symbol and ZapfDingbats the encoding of
// Latin letters, of which these have none.
#pragma once

#include <unordered_set>
#include <vector>

class Dict;
class Object;
class Page;
class XRef;

namespace kx::pdf {

class FontMending {
public:
    explicit FontMending(XRef& objects) : m_objects(objects) {}

    // Must be called before the core displays the page. Also mends the fonts of the forms on it.
    void mendPage(::Page& page);

private:
    struct Drawing;

    void mendFonts(const Drawing& drawing);
    void replace(Dict& fonts, int index, Object font, bool isLost);
    void addForms(const Object& resources, std::vector<Drawing>& open);

    XRef& m_objects;
    std::unordered_set<int> m_passedForms;  // object numbers
};

}  // namespace kx::pdf
