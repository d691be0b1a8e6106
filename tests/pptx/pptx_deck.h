// Presentations for tests, from pieces of XML.
#pragma once

#include <map>
#include <string>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/pptx_reader/loader.h"

namespace kx::pptx {

// What is within the root of each part, by its kind and number: "slide2", "slideMaster1", "diagramData1".
// That is also the id of the links to it. "themeOverrideslide1" changes the theme for slide1. A slide uses
// the layout of its own number, else the first; so does a layout its master and a master its theme.
// "presentation" follows the lists; "image1" is a picture's bytes, and so is any part in UTF-16. Content
// that begins with a space starts with attributes of the root, and their ">".
using DeckParts = std::map<std::string, std::string>;

// Builds a whole package in memory from the pieces of XML that a test gives, with the roots, lists
// and relationships that join them; the functions below write the pieces that tests use most. The
// parts come by value because "presentation" is changed here before any part is written. Links
// follow from names and numbers alone, so a test adds a part by adding an entry to the map.
inline std::shared_ptr<CStream> BuildDeck(DeckParts parts) {
    // Only kinds whose root has another name stand here: "slide2" gets the root "sld", while
    // "theme1" is not found and gets "theme".
    const std::map<std::string, std::string> roots = {{"slide", "sld"},
                                                      {"slideLayout", "sldLayout"},
                                                      {"slideMaster", "sldMaster"},
                                                      {"notesSlide", "notes"},
                                                      {"chart", "chartSpace"},
                                                      {"themeOverrideslide", "themeOverride"},
                                                      {"themeOverrideslideLayout", "themeOverride"},
                                                      {"tableStyles", "tblStyleLst"},
                                                      {"diagramLayout", "layoutDef"},
                                                      {"diagramColors", "colorsDef"},
                                                      {"diagramQuickStyle", "styleDef"}};
    auto archive = std::make_shared<CMemStream>();
    ZipWriter writer(*archive);
    auto add = [&](const std::string& name, const std::string& text) {
        CMemStream part(AsBytes(text));
        writer.add(name, part);
    };
    // Takes all before the first digit: "slide12" gives "slide". "presentation" has no digit, so
    // that substr gets npos and returns the whole id.
    auto kindOf = [](const std::string& id) { return id.substr(0, id.find_first_of("0123456789")); };
    // The id serves as both Id and Target, so a piece of XML can say r:embed='image1' and reach
    // the part of that name.
    auto link = [&](const std::string& id) {
        return "<Relationship Id='" + id + "' Type='" + OfficeRelationshipType(kindOf(id)) + "' Target='" +
               id + "'/>";
    };
    // For "slide2" and "slideLayout" this is "slideLayout2" if the test gave one, else
    // "slideLayout1", which is returned without a look at whether it is there.
    auto partner = [&](const std::string& id, const std::string& kind) {
        const std::string own = kind + id.substr(kindOf(id).size());
        return parts.contains(own) ? own : kind + "1";
    };

    std::string lists, shared;
    for (const auto& [kind, element] :
         {std::pair<std::string, std::string>{"slideMaster", "sldMasterId"}, {"slide", "sldId"}}) {
        lists += "<" + element + "Lst>";
        // Counting stops at the first gap: with slide1 and slide3 only slide1 is listed. Slide ids
        // start at 256, the lowest that the format allows. The sldId within extLst is a trap for a
        // reader that takes all descendants of that name and not just the children of the list.
        for (int n = 1; parts.contains(kind + std::to_string(n)); ++n)
            lists += "<" + element + (kind == "slide" ? " id='" + std::to_string(255 + n) + "'" : "") +
                     " r:id='" + kind + std::to_string(n) + "'><extLst><sldId/></extLst></" + element + ">";
        lists += "</" + element + "Lst>";
    }
    // The brackets create "presentation" when the test gave none, so it is always written. With
    // the lists in front, its content cannot start with attributes of the root.
    parts["presentation"].insert(0, lists);
    // These links go to every part, so that a layout or a master can show image1 just as a slide
    // can.
    for (const auto& [id, content] : parts)
        if (id.starts_with("image") || id.starts_with("chart") || id.starts_with("diagram"))
            shared += link(id);

    for (const auto& [id, content] : parts) {
        const std::string kind = kindOf(id), root = roots.contains(kind) ? roots.at(kind) : kind;
        // Bytes that start with the mark of UTF-16 must go in untouched, since a root in single
        // bytes around them would spoil the encoding.
        add(id, kind == "image" || content.starts_with("\xFF\xFE")
                    ? content
                    : "<" + root + (content.starts_with(' ') ? "" : ">") + content + "</" + root + ">");
        std::string links = shared;
        // Both links are written whether or not the parts exist: slide2 points to notesSlide2 even
        // in a deck without notes.
        if (kind == "slide")
            links += link(partner(id, "slideLayout")) + link("notesSlide" + id.substr(kind.size()));
        for (const char* more : {"comments", "vmlDrawing"})
            if (const std::string own = more + id.substr(kind.size()); kind == "slide" && parts.contains(own))
                links += link(own);
        // Written out without link(), which would take "themeOverrideslide" from the id
        // "themeOverrideslide1" and ask for the type of that kind.
        if (const std::string own = "themeOverride" + id; parts.contains(own)) {
            const std::string type = OfficeRelationshipType("themeOverride");
            links += "<Relationship Id='" + own + "' Type='" + type + "' Target='" + own + "'/>";
        }
        if (kind == "slideLayout") links += link(partner(id, "slideMaster"));
        if (kind == "slideMaster" || kind == "notesMaster") links += link(partner(id, "theme"));
        if (kind == "notesSlide" && parts.contains("notesMaster1")) links += link("notesMaster1");
        // The presentation links to all kinds but these two, as drawings hang on slides and the
        // thumbnail on the package. A master gets the layouts that would choose it: slideLayout2
        // goes to slideMaster2 if there is one, else to slideMaster1.
        if (kind == "presentation" || kind == "slideMaster")
            for (const auto& [other, text] : parts)
                if ((kind == "presentation" && kindOf(other) != "vmlDrawing" &&
                     kindOf(other) != "thumbnail") ||
                    (kindOf(other) == "slideLayout" && partner(other, kind) == id))
                    links += link(other);
        add("_rels/" + id + ".rels", "<Relationships>" + links + "</Relationships>");
    }
    // No part is given a content type here; what a part is follows from the type of the
    // relationship that leads to it.
    add("[Content_Types].xml", "<Types/>");
    add("_rels/.rels", "<Relationships><Relationship Id='main' Type='" +
                           OfficeRelationshipType("officeDocument") + "' Target='presentation'/>" +
                           (parts.contains("thumbnail1") ? link("thumbnail1") : "") + "</Relationships>");
    // A ZIP ends with its directory, so the archive cannot be read before this call.
    writer.finish();
    return archive;
}

inline PptxLoader OpenDeck(const DeckParts& parts) {
    return PptxLoader(std::make_unique<OpcPackage>(BuildDeck(parts)));
}

// A twip is 635 EMU, so 1000 gives '635000'. The quotes are part of the result, which goes
// straight behind "x=".
inline std::string Emu(int twips) { return "'" + std::to_string(twips * 635) + "'"; }

// In twips; `more` is for the child box of a group.
inline std::string Xfrm(int x, int y, int width, int height, const std::string& attributes = "",
                        const std::string& more = "") {
    return "<xfrm " + attributes + "><off x=" + Emu(x) + " y=" + Emu(y) + "/><ext cx=" + Emu(width) +
           " cy=" + Emu(height) + "/>" + more + "</xfrm>";
}

inline std::string Tree(const std::string& shapes) { return "<cSld><spTree>" + shapes + "</spTree></cSld>"; }

inline std::string Solid(const std::string& scheme) {
    return "<solidFill><schemeClr val='" + scheme + "'/></solidFill>";
}

// The format stands before the run, as a pPr must. The text is not escaped, so an ampersand has to
// come as "&amp;".
inline std::string Para(const std::string& text, const std::string& format = "") {
    return "<p>" + format + "<r><t>" + text + "</t></r></p>";
}

// Without the attributes of "ph" it is no placeholder.
inline std::string Sp(const std::string& ph, const std::string& properties, const std::string& text) {
    return "<sp><nvSpPr><nvPr>" + (ph.empty() ? "" : "<ph " + ph + "/>") + "</nvPr></nvSpPr><spPr>" +
           properties + "</spPr><txBody>" + text + "</txBody></sp>";
}

// Black, white, and an accent.
inline std::string Theme(const std::string& accent) {
    return "<themeElements><clrScheme><dk1><srgbClr val='000000'/></dk1><lt1><srgbClr val='FFFFFF'/></lt1>"
           "<accent1><srgbClr val='" +
           accent +
           "'/></accent1></clrScheme>"
           "<fontScheme><majorFont><latin typeface='Cambria'/></majorFont><minorFont><latin "
           "typeface='Calibri'/></minorFont></fontScheme>"
           "<fmtScheme><fillStyleLst>" +
           Solid("phClr") + "</fillStyleLst><lnStyleLst><ln w='25400'>" + Solid("phClr") +
           "</ln></lnStyleLst><bgFillStyleLst>" + Solid("phClr") +
           "</bgFillStyleLst></fmtScheme></themeElements>";
}

}  // namespace kx::pptx
