#include "engine/pdf4/render/font_mending.h"

#include <PDFDoc.h>
#include <Parser.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace kx::pdf {

namespace {

Object LatinFont(XRef& objects) {
    Object font(new Dict(&objects));
    font.dictSet("Type", Object(objName, "Font"));
    font.dictSet("Subtype", Object(objName, "Type1"));
    font.dictSet("BaseFont", Object(objName, "Times-Roman"));
    font.dictSet("Encoding", Object(objName, "WinAnsiEncoding"));
    return font;
}

bool IsEmbedded(const Object& font) {
    const Object descriptor = font.dictLookup("FontDescriptor");
    return descriptor.isDict() &&
           std::ranges::any_of(std::array{"FontFile", "FontFile2", "FontFile3"},
                               [&](const char* file) { return !descriptor.dictLookupNF(file).isNull(); });
}

bool HasSymbolsButLatinCodes(const Object& font) {
    const Object name = font.dictLookup("BaseFont");
    const std::string_view text = name.isName() ? name.getName() : "";
    const bool hasSymbols = text.starts_with("Symbol") || text.starts_with("ZapfDingbats");  // also SymbolMT
    return hasSymbols && font.dictLookup("Encoding").isName() && !IsEmbedded(font);
}

// Those that the operators select: a name and a size before each Tf.
std::vector<std::string> NamesOfFonts(XRef& objects, Object contents) {
    std::vector<std::string> names;
    if (!contents.isStream() && !contents.isArray()) return names;
    Parser parser(&objects, &contents, false);
    Object beforeLast, last;
    for (Object next = parser.getObj(); !next.isEOF(); next = parser.getObj()) {
        if (next.isCmd("Tf") && beforeLast.isName()) names.emplace_back(beforeLast.getName());
        beforeLast = std::move(last);
        last = std::move(next);
    }
    return names;
}

bool HasLostAllFonts(const Object& resources) {
    return !resources.isDict() ||
           (resources.dictLookupNF("Font").isRef() && !resources.dictLookup("Font").isDict());
}

}  // namespace

void FontMending::mendPage(::Page& page) {
    Object& resources = *page.getResourceDictObject();
    if (HasLostAllFonts(resources)) {
        Object fonts(new Dict(&m_objects));
        for (const std::string& name : NamesOfFonts(m_objects, page.getContents()))
            fonts.dictSet(name.c_str(), LatinFont(m_objects));
        // Other pages may have the same dictionary, and fonts of their own.
        resources = Object(resources.isDict() ? resources.getDict()->copy(&m_objects) : new Dict(&m_objects));
        resources.dictSet("Font", std::move(fonts));
    }
    std::vector<Object> open;
    open.push_back(resources.copy());
    while (!open.empty()) {
        const Object next = std::move(open.back());
        open.pop_back();
        const Object fonts = next.dictLookup("Font");
        for (int i = 0; fonts.isDict() && i < fonts.dictGetLength(); ++i) mendFont(*fonts.getDict(), i);
        addForms(next, open);
    }
}

// Adds the resources of the forms that are used here for the first time.
void FontMending::addForms(const Object& resources, std::vector<Object>& open) {
    const Object objects = resources.dictLookup("XObject");
    for (int i = 0; objects.isDict() && i < objects.dictGetLength(); ++i) {
        const Object& entry = objects.dictGetValNF(i);
        if (!entry.isRef() || !m_passedForms.insert(entry.getRefNum()).second) continue;
        const Object form = entry.fetch(&m_objects);
        if (!form.isStream()) continue;
        if (Object own = form.streamGetDict()->lookup("Resources"); own.isDict())
            open.push_back(std::move(own));
    }
}

// The mended font takes the place of the object itself, for all that refer to it.
void FontMending::mendFont(Dict& fonts, int index) {
    constexpr int kFarthest = 10'000;  // beyond the objects that were found
    Object font = fonts.getVal(index);
    const bool isLost = !font.isDict();
    if (isLost) {
        font = LatinFont(m_objects);
    } else if (HasSymbolsButLatinCodes(font)) {
        font = Object(font.getDict()->copy(&m_objects));
        font.dictRemove("Encoding");
    } else {
        return;
    }
    const Object& entry = fonts.getValNF(index);
    if (!entry.isRef() || entry.getRefNum() > m_objects.getNumObjects() + kFarthest)
        return fonts.set(std::string(fonts.getKey(index)).c_str(), std::move(font));
    if (isLost) m_objects.add(entry.getRef(), 0, true);
    m_objects.setModifiedObject(&font, entry.getRef());
}

}  // namespace kx::pdf
