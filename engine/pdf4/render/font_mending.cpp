#include "engine/pdf4/render/font_mending.h"

#include <PDFDoc.h>
#include <Parser.h>

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/image/font/font_widths.h"

namespace kx::pdf {

namespace {

Object Parsed(XRef& objects, std::string_view text) {
    Object stream(static_cast<::Stream*>(
        new ::MemStream(text.data(), 0, static_cast<Goffset>(text.size()), Object(objNull))));
    return Parser(&objects, &stream, false).getObj();
}

// Most fonts have the glyphs of Latin letters in the same order, and many programs keep it. Arial without a
// file stands for this order here.
std::string FontOfGlyphs() {
    std::string widths;
    for (char32_t c = ' '; HasLatinWidth(c); ++c)
        widths += std::to_string(*KnownCharWidth(FontId::arial, false, c) * 1000 / kWidthTableSize) + " ";
    return "<</Type /Font /Subtype /Type0 /BaseFont /Arial /Encoding /Identity-H /DescendantFonts [<</Type "
           "/Font /Subtype /CIDFontType2 /BaseFont /Arial /CIDSystemInfo <</Registry (Adobe) /Ordering "
           "(Identity) /Supplement 0>> /DW 556 /W [3 [" +
           widths + "]]>>]>>";
}

Object StandIn(XRef& objects, bool showsGlyphs) {
    return Parsed(objects, showsGlyphs ? FontOfGlyphs()
                                       : "<</Type /Font /Subtype /Type1 /BaseFont /Times-Roman /Encoding "
                                         "/WinAnsiEncoding>>");
}

bool IsEmbedded(const Object& font) {
    const Object descriptor = font.dictLookup("FontDescriptor");
    return descriptor.isDict() &&
           std::ranges::any_of(std::array{"FontFile", "FontFile2", "FontFile3"},
                               [&](const char* file) { return !descriptor.dictLookupNF(file).isNull(); });
}

// The encoding of a composite font is not one of letters, and must be there.
bool HasSymbolsButLatinCodes(const Object& font) {
    if (font.dictLookup("Subtype").isName("Type0")) return false;
    const Object name = font.dictLookup("BaseFont");
    const std::string_view text = name.isName() ? name.getName() : "";
    const bool hasSymbols = text.starts_with("Symbol") || text.starts_with("ZapfDingbats");  // also SymbolMT
    return hasSymbols && font.dictLookup("Encoding").isName() && !IsEmbedded(font);
}

// Codes of two bytes are the numbers of glyphs, and those of Latin letters are low.
bool ShowsGlyphs(const Object& text) {
    for (int i = 0; text.isArray() && i < text.arrayGetLength(); ++i)
        if (ShowsGlyphs(text.arrayGetNF(i))) return true;
    return text.isString() && text.getString()->getLength() > 1 && text.getString()->getChar(0) == 0;
}

// The fonts that the operators select, a name and a size before each Tf, and whether their text is glyphs.
std::map<std::string, bool> UsedFonts(XRef& objects, Object operators) {
    std::map<std::string, bool> fonts;
    if (!operators.isStream() && !operators.isArray()) return fonts;
    Parser parser(&objects, &operators, false);
    Object beforeLast, last;
    bool* showsGlyphs = nullptr;
    for (Object next = parser.getObj(); !next.isEOF(); next = parser.getObj()) {
        if (next.isCmd("Tf") && beforeLast.isName()) showsGlyphs = &fonts[beforeLast.getName()];
        if (showsGlyphs) *showsGlyphs |= ShowsGlyphs(next);
        beforeLast = std::move(last);
        last = std::move(next);
    }
    return fonts;
}

bool HasLostAllFonts(const Object& resources) {
    return !resources.isDict() ||
           (resources.dictLookupNF("Font").isRef() && !resources.dictLookup("Font").isDict());
}

}  // namespace

// Of a page or a form.
struct FontMending::Drawing {
    Object resources;
    Object operators;
};

void FontMending::mendPage(::Page& page) {
    Object& resources = *page.getResourceDictObject();
    if (HasLostAllFonts(resources)) {
        Object fonts(new Dict(&m_objects));
        for (const auto& [name, showsGlyphs] : UsedFonts(m_objects, page.getContents()))
            fonts.dictSet(name.c_str(), StandIn(m_objects, showsGlyphs));
        // Other pages may have the same dictionary, and fonts of their own.
        resources = Object(resources.isDict() ? resources.getDict()->copy(&m_objects) : new Dict(&m_objects));
        resources.dictSet("Font", std::move(fonts));
    }
    std::vector<Drawing> open;
    open.push_back({resources.copy(), page.getContents()});
    while (!open.empty()) {
        const Drawing next = std::move(open.back());
        open.pop_back();
        mendFonts(next);
        addForms(next.resources, open);
    }
}

// Adds the forms that are used here for the first time.
void FontMending::addForms(const Object& resources, std::vector<Drawing>& open) {
    const Object objects = resources.dictLookup("XObject");
    for (int i = 0; objects.isDict() && i < objects.dictGetLength(); ++i) {
        const Object& entry = objects.dictGetValNF(i);
        if (!entry.isRef() || !m_passedForms.insert(entry.getRefNum()).second) continue;
        Object form = entry.fetch(&m_objects);
        if (!form.isStream()) continue;
        if (Object own = form.streamGetDict()->lookup("Resources"); own.isDict())
            open.push_back({std::move(own), std::move(form)});
    }
}

void FontMending::mendFonts(const Drawing& drawing) {
    const Object fonts = drawing.resources.dictLookup("Font");
    std::optional<std::map<std::string, bool>> used;
    for (int i = 0; fonts.isDict() && i < fonts.dictGetLength(); ++i) {
        Object font = fonts.dictGetVal(i);
        if (!font.isDict()) {
            if (!used) used = UsedFonts(m_objects, drawing.operators.copy());
            replace(*fonts.getDict(), i, StandIn(m_objects, (*used)[fonts.dictGetKey(i)]), true);
        } else if (HasSymbolsButLatinCodes(font)) {
            font = Object(font.getDict()->copy(&m_objects));
            font.dictRemove("Encoding");
            replace(*fonts.getDict(), i, std::move(font), false);
        }
    }
}

// The font takes the place of the object itself, for all that refer to it.
void FontMending::replace(Dict& fonts, int index, Object font, bool isLost) {
    constexpr int kFarthest = 10'000;  // beyond the objects that were found
    const Object& entry = fonts.getValNF(index);
    if (!entry.isRef() || entry.getRefNum() > m_objects.getNumObjects() + kFarthest)
        return fonts.set(std::string(fonts.getKey(index)).c_str(), std::move(font));
    if (isLost) m_objects.add(entry.getRef(), 0, true);
    m_objects.setModifiedObject(&font, entry.getRef());
}

}  // namespace kx::pdf
