#include "engine/pdf4/render/font_mending.h"

#include <PDFDoc.h>
#include <Parser.h>

#include <algorithm>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/image/font/font_widths.h"
#include "engine/pdf4/render/core_start.h"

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

// Empty for a font with single bytes. A damaged one may have no text here.
std::string CharacterCollectionOf(const Object& font) {
    const Object descendants = font.dictLookup("DescendantFonts");
    const bool hasOne = descendants.isArray() && descendants.arrayGetLength() > 0;
    const Object descendant = hasOne ? descendants.arrayGet(0) : Object(objNull);
    const Object system = descendant.isDict() ? descendant.dictLookup("CIDSystemInfo") : Object(objNull);
    if (!system.isDict()) return {};
    const Object registry = system.dictLookup("Registry"), ordering = system.dictLookup("Ordering");
    if (!registry.isString() || !ordering.isString()) return {};
    return registry.getString()->toStr() + "-" + ordering.getString()->toStr();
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

}  // namespace

enum class FontMending::LostText : uint8_t {
    letters,
    glyphs,  // their numbers
    marks,   // of check boxes
};

// What shows text: a page, a form on it, or an annotation.
struct FontMending::Drawing {
    Object resources;
    Object operators;
    bool isCheckBox = false;
};

Object FontMending::standIn(LostText text) const {
    switch (text) {
        case LostText::letters:
            return Parsed(
                m_objects,
                "<</Type /Font /Subtype /Type1 /BaseFont /Times-Roman /Encoding /WinAnsiEncoding>>");
        case LostText::glyphs:
            return Parsed(m_objects, FontOfGlyphs());
        case LostText::marks:
            break;
    }
    return Parsed(m_objects, "<</Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats>>");
}

void FontMending::mendForm(Object resources) { mendFonts({std::move(resources), Object(objNull)}); }

void FontMending::mendPage(::Page& page) {
    std::vector<Drawing> open;
    open.push_back({page.getResourceDictObject()->copy(), page.getContents()});
    addAnnotations(page.getAnnotsObject(), open);
    while (!open.empty()) {
        const Drawing next = std::move(open.back());
        open.pop_back();
        mendFonts(next);
        if (!next.resources.isDict()) continue;
        addForms(next.resources.dictLookup("XObject"), next.resources, open);
        addForms(next.resources.dictLookup("Pattern"), next.resources, open);
        const Object states = next.resources.dictLookup("ExtGState");
        for (int i = 0; states.isDict() && i < states.dictGetLength(); ++i)
            if (const Object state = states.dictGetVal(i); state.isDict())
                addForms(state.dictLookup("SMask"), next.resources, open);
    }
    addStandIns(*page.getResourceDictObject());
}

void FontMending::addAnnotations(const Object& annotations, std::vector<Drawing>& open) {
    for (int i = 0; annotations.isArray() && i < annotations.arrayGetLength(); ++i) {
        const Object annotation = annotations.arrayGet(i);
        const Object looks = annotation.isDict() ? annotation.dictLookup("AP") : Object(objNull);
        addForms(looks, {}, open);
        // A check box has one for each state.
        const size_t first = open.size();
        if (looks.isDict()) addForms(looks.dictLookup("N"), {}, open);
        for (Drawing& look : std::span(open).subspan(first)) look.isCheckBox = true;
    }
}

// Adds the forms that are used here for the first time. One without resources has those around it.
void FontMending::addForms(const Object& forms, const Object& resources, std::vector<Drawing>& open) {
    for (int i = 0; forms.isDict() && i < forms.dictGetLength(); ++i) {
        const Object& entry = forms.dictGetValNF(i);
        if (!entry.isRef() || !m_passedForms.insert(entry.getRefNum()).second) continue;
        Object form = entry.fetch(&m_objects);
        if (!form.isStream() || form.streamGetDict()->lookup("Subtype").isName("Image")) continue;
        const bool hasOwn = form.streamGetDict()->hasKey("Resources");
        Object own = hasOwn ? form.streamGetDict()->lookup("Resources") : resources.copy();
        open.push_back({std::move(own), std::move(form)});
    }
}

void FontMending::mendFonts(const Drawing& drawing) {
    const bool hasResources = drawing.resources.isDict();
    const Object fonts = hasResources ? drawing.resources.dictLookup("Font") : Object(objNull);
    bool lacksFonts = !hasResources || (!fonts.isDict() && drawing.resources.dictLookupNF("Font").isRef());
    for (int i = 0; fonts.isDict() && i < fonts.dictGetLength(); ++i) {
        Object font = fonts.dictGetVal(i);
        lacksFonts |= !font.isDict();
        if (font.isDict() && HasSymbolsButLatinCodes(font)) showOwnSymbols(*fonts.getDict(), i);
        if (font.isDict()) ProvideCodeTables(CharacterCollectionOf(font));
    }
    if (!lacksFonts) return;
    for (const auto& [name, showsGlyphs] : UsedFonts(m_objects, drawing.operators.copy())) {
        const Object& entry = fonts.isDict() ? fonts.dictLookupNF(name.c_str()) : fonts;
        const LostText text = drawing.isCheckBox ? LostText::marks
                              : showsGlyphs      ? LostText::glyphs
                                                 : LostText::letters;
        if (!entry.fetch(&m_objects).isDict()) replaceLost(name, entry, text);
    }
}

void FontMending::showOwnSymbols(Dict& fonts, int index) {
    Object font(fonts.getVal(index).getDict()->copy(&m_objects));
    font.dictRemove("Encoding");
    const Object& entry = fonts.getValNF(index);
    if (entry.isRef())
        m_objects.setModifiedObject(&font, entry.getRef());
    else
        fonts.set(std::string(fonts.getKey(index)).c_str(), std::move(font));
}

// The stand-in takes the place of the object itself, for all that refer to it. Where no object was named, or
// one that is unlikely to have existed, pages find it by its name.
void FontMending::replaceLost(const std::string& name, const Object& entry, LostText text) {
    constexpr int kFarthest = 10'000;  // beyond the objects that were found
    if (!entry.isRef() || entry.getRefNum() > m_objects.getNumObjects() + kFarthest) {
        m_standIns[name] = text;
        return;
    }
    const Object font = standIn(text);
    m_objects.add(entry.getRef(), 0, true);
    m_objects.setModifiedObject(&font, entry.getRef());
}

void FontMending::addStandIns(Object& resources) {
    if (m_standIns.empty()) return;
    const auto copied = [this](const Object& dictionary) {
        return Object(dictionary.isDict() ? dictionary.getDict()->copy(&m_objects) : new Dict(&m_objects));
    };
    // Other pages may have the same dictionary, and fonts of their own.
    resources = copied(resources);
    Object fonts = copied(resources.dictLookup("Font"));
    for (const auto& [name, text] : m_standIns)
        if (!fonts.dictLookup(name.c_str()).isDict()) fonts.dictSet(name.c_str(), standIn(text));
    resources.dictSet("Font", std::move(fonts));
}

}  // namespace kx::pdf
