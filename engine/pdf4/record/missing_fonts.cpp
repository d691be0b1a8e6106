/*
 * Puts a standard font in place of fonts that do not resolve to a dictionary. If the font
 * dictionary can be read, its broken entries are the missing ones; if it is lost itself, the names
 * come from the operators of the page. The page then gets its own resources with the completed
 * dictionary, so this has to run before the page is interpreted.
 */
#include "engine/pdf4/record/missing_fonts.h"

#include <PDFDoc.h>
#include <Parser.h>

#include <string>
#include <vector>

namespace kx::pdf {

namespace {

Object StandardFont(XRef* objects) {
    Object font(new Dict(objects));
    font.dictSet("Type", Object(objName, "Font"));
    font.dictSet("Subtype", Object(objName, "Type1"));
    font.dictSet("BaseFont", Object(objName, "Times-Roman"));
    font.dictSet("Encoding", Object(objName, "WinAnsiEncoding"));
    return font;
}

// Those that the operators select: a name and a size before each Tf.
std::vector<std::string> NamesOfFonts(XRef* objects, Object contents) {
    std::vector<std::string> names;
    if (!contents.isStream() && !contents.isArray()) return names;
    Parser parser(objects, &contents, false);
    Object beforeLast, last;
    // Keeps the last two operands: at the Tf of "/F1 12 Tf", beforeLast is F1 and last is 12.
    for (Object next = parser.getObj(); !next.isEOF(); next = parser.getObj()) {
        if (next.isCmd("Tf") && beforeLast.isName()) names.emplace_back(beforeLast.getName());
        beforeLast = std::move(last);
        last = std::move(next);
    }
    return names;
}

}  // namespace

void ReplaceMissingFonts(::Page& page) {
    XRef* const objects = page.getDoc()->getXRef();
    Object& resources = *page.getResourceDictObject();
    const bool hasResources = resources.isDict();
    Object fonts = hasResources ? resources.dictLookup("Font") : Object(objNull);
    std::vector<std::string> missing;
    if (fonts.isDict()) {
        for (int i = 0; i < fonts.dictGetLength(); ++i)
            if (!fonts.dictGetVal(i).isDict()) missing.emplace_back(fonts.dictGetKey(i));
    } else if (!hasResources || resources.dictLookupNF("Font").isRef()) {
        missing = NamesOfFonts(objects, page.getContents());
        fonts = Object(new Dict(objects));
    }
    // A page that lacks nothing keeps its resources object as it is.
    if (missing.empty()) return;
    for (const std::string& name : missing) fonts.dictSet(name.c_str(), StandardFont(objects));
    // Other pages may have the same dictionary, and fonts of their own.
    resources = Object(hasResources ? resources.getDict()->copy(objects) : new Dict(objects));
    resources.dictSet("Font", std::move(fonts));
}

}  // namespace kx::pdf
