// The fixture of tests that edit a presentation, save it as a PPTX file and look into that.
#pragma once

#include <fstream>

#include "engine/api/exports/editor_queries.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/part_text.h"
#include "tests/ppt/presentation.h"
#include "tests/ppt/slide_edits.h"
#include "tests/pptx/pptx_deck.h"

namespace kx::pptx {

// With something that the engine does not read.
inline std::string Box(uint32_t id, const std::string& ph, int top, const std::string& paragraphs) {
    // The '>' inside the attribute value is legal XML, so whoever looks for the end of a tag in
    // the text must not stop at it.
    return "<sp><nvSpPr><cNvPr id='" + std::to_string(id) + "' name='a > b'/><nvPr>" + ph +
           "</nvPr></nvSpPr><spPr>" + Xfrm(1000, top, 12000, 2000) + Solid("accent1") + "</spPr><txBody>" +
           paragraphs + "</txBody><extLst><kept/></extLst></sp>";
}

// What is given as part goes inside spTgt and narrows the target, for instance to some paragraphs;
// without it the whole shape is the target.
inline std::string Entrance(uint32_t shape, const std::string& part = "") {
    return "<par><cTn><childTnLst><set><cBhvr><tgtEl><spTgt spid='" + std::to_string(shape) + "'>" + part +
           "</spTgt></tgtEl></cBhvr></set></childTnLst></cTn></par>";
}

// Googletest wants the piece first and both arguments of one type, hence the changed order and the
// std::string around the piece.
#define EXPECT_HAS(text, piece) EXPECT_PRED_FORMAT2(::testing::IsSubstring, std::string(piece), text)
#define EXPECT_LACKS(text, piece) EXPECT_PRED_FORMAT2(::testing::IsNotSubstring, std::string(piece), text)

class SavedDeck : public ppt::Presentation {
protected:
    // insert() passes over names that are there already, so a test that brings its own theme1 or
    // slideMaster1 keeps it.
    void openParts(DeckParts parts) {
        parts.insert({{"theme1", Theme("FF0000")}, {"slideMaster1", ""}, {"slideLayout1", ""}});
        openAsGiven(parts);
    }
    void openAsGiven(const DeckParts& parts) {
        {
            // Opening a document empties the engine's heap.
            const auto archive = std::static_pointer_cast<CMemStream>(BuildDeck(parts));
            // The temporary stream is closed at the end of this statement, so the file is complete
            // when it is opened below.
            std::ofstream(folder / "a.pptx", std::ios::binary)
                << std::string(archive->getBuffer().begin(), archive->getBuffer().end());
        }
        Presenter::open(folder / "a.pptx");
    }
    // Writes to a.pptx whatever file the document came from, since partOf(), hasPart() and
    // reopen() look there.
    void save() {
        send(EventCode::save, SaveEvent{.path = folder / "a.pptx"});
        EXPECT_FALSE(document().m_bModified);
    }
    void reopen() {
        send(EventCode::close);
        Presenter::open(folder / "a.pptx");
    }
    bool hasPart(const std::string& name) { return OpcPackage(std::string(folder / "a.pptx")).hasItem(name); }
    std::string partOf(const std::string& name) {
        return ReadXmlPart(OpcPackage(std::string(folder / "a.pptx")), name);
    }
    std::string savedSlide(int number = 1) {
        return partOf("ppt/slides/slide" + std::to_string(number) + ".xml");
    }
    // Of the elements of this name, with a blank behind each.
    static std::string valuesIn(const std::string& xml, const char* element, const char* attribute) {
        std::string values;
        // An element without the attribute gives "-", so asking for an attribute that no element
        // has counts the elements: two of them give "- - ".
        for (const XmlSource& each : XmlSource::RootOf(xml).descendants(element))
            values.append(each.attribute(attribute).value_or("-")).append(" ");
        return values;
    }
};

}  // namespace kx::pptx
