// Mends faults of fonts for which the core would show no text, or the letters on top of each other.
//
// Programs write the fonts behind the pages, so a file that was cut short has lost them. Their text gets
// another font, which suits most Latin text. And some programs give Symbol and ZapfDingbats the encoding of
// Latin letters, of which these have none. Fonts of East Asian letters get the tables of codes that they
// name.
#pragma once

#include <map>
#include <string>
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

    // With the fonts for the fields of a form. Must be called before the core reads any annotation.
    void mendForm(Object resources);
    // Must be called before the core displays the page. Also mends the fonts of its forms, patterns, masks
    // and annotations.
    void mendPage(::Page& page);

private:
    struct Drawing;
    enum class LostText : uint8_t;

    void addAnnotations(const Object& annotations, std::vector<Drawing>& open);
    void addForms(const Object& forms, const Object& resources, std::vector<Drawing>& open);
    void mendFonts(const Drawing& drawing);
    void showOwnSymbols(Dict& fonts, int index);
    void replaceLost(const std::string& name, const Object& entry, LostText text);
    Object standIn(LostText text) const;
    void addStandIns(Object& resources);

    XRef& m_objects;
    std::unordered_set<int> m_passedForms;  // object numbers
    // The text in fonts of which only the name is left. Each page gets a stand-in for them, because the core
    // also looks there for those that a form lacks.
    std::map<std::string, LostText> m_standIns;
};

}  // namespace kx::pdf
