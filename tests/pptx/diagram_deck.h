// Diagrams for tests: a tree of texts, and a layout of each family.
#pragma once

#include <vector>

#include "tests/pptx/pptx_deck.h"

namespace kx::pptx {

// Point n has the text "item n" and hangs below parents[n - 1]; 0 is the document.
inline std::string DiagramData(const std::vector<int>& parents) {
    std::string points = "<pt modelId='0' type='doc'/>", connections;
    // Entry i names the parent of point i + 1, so {0, 1, 1} puts point 1 under the document and
    // points 2 and 3 under point 1.
    for (size_t i = 0; i < parents.size(); ++i) {
        const std::string id = std::to_string(i + 1);
        points += "<pt modelId='" + id + "'><t>" + Para("item " + id) + "</t></pt>";
        // The order number is the id of the point itself. Under one parent the numbers may start
        // late or have holes, but they still rise in the order of `parents`.
        connections +=
            "<cxn srcId='" + std::to_string(parents[i]) + "' destId='" + id + "' srcOrd='" + id + "'/>";
    }
    // Tests add points and connections by searching for the closing tags, so both lists are
    // written even when `parents` is empty.
    return "<ptLst>" + points + "</ptLst><cxnLst>" + connections + "</cxnLst>";
}

// The layouts choose this node by the name box in their constraints. `more` goes in as raw XML,
// for constraints of the node itself. A test cuts the presOf element out by its exact text and
// length, so a new spelling here needs a change there.
inline std::string TextNode(const std::string& shape, const std::string& more = "") {
    return "<layoutNode name='box'><alg type='tx'/><shape type='" + shape + "'/><presOf axis='self'/>" +
           more + "</layoutNode>";
}

// A box for each child, and between them what `gap` says.
inline std::string RunLayout(const std::string& algorithm, const std::string& shape, const std::string& gap) {
    // A gap is 0.4 as wide as a box, and a box is 0.6 as high as it is wide. Only a ring keeps the
    // gap after the last child, where it leads back to the first: four children in a row have 3
    // gaps, five on a cycle have 5. The choice rests on finding the word cycle in `algorithm`.
    return "<layoutNode>" + algorithm + R"(<constrLst><constr type='w' for='ch' forName='box' refType='w'/>
        <constr type='w' for='ch' forName='gap' refType='w' refFor='ch' refForName='box' fact='0.4'/>
        <constr type='sp' refType='w' fact='0.2'/><constr type='sibSp' refType='w' fact='0.5'/>
        <constr type='primFontSz' for='ch' forName='box' op='equ' val='65'/></constrLst>
        <forEach axis='ch' ptType='node'>)" +
           TextNode(shape, "<constrLst><constr type='h' refType='w' fact='0.6'/></constrLst>") +
           "<forEach axis='followSib' ptType='sibTrans' cnt='1' hideLastTrans='" +
           (algorithm.find("cycle") == std::string::npos ? "1" : "0") + "'><layoutNode name='gap'>" + gap +
           "</layoutNode></forEach></forEach></layoutNode>";
}

// Serves as `gap` for RunLayout. At 0.3 of its own width, and with a gap of 0.4 box widths, it
// asks for a height of 0.12 box widths.
const std::string kArrow =
    "<alg type='conn'/><shape type='conn'/><constrLst><constr type='h' refType='w' fact='0.3'/></constrLst>";

// The forEach named each is entered again through ref, so one description serves every depth. A
// connector is made only below depth 1, as a top node has no parent box to join: six points under
// one root give 6 boxes and 5 connectors. It runs from the bottom centre of the parent to the top
// centre of the child, and the negative zOrderOff puts it beneath the boxes.
inline std::string TreeLayout() {
    return R"(<layoutNode><alg type='hierChild'/><constrLst><constr type='w' for='des' forName='box' refType='w'/>
        <constr type='h' for='des' forName='box' refType='w' fact='0.5'/><constr type='sp' for='des' refType='w' fact='0.2'/>
        <constr type='sibSp' for='des' refType='w' fact='0.2'/></constrLst>
      <forEach name='each' axis='ch' ptType='node'>
        <choose><if axis='self' func='depth' op='gt' val='1'><forEach axis='precedSib' ptType='parTrans' st='-1' cnt='1'>
          <layoutNode><alg type='conn'><param type='dim' val='1D'/><param type='connRout' val='bend'/><param type='endSty' val='noArr'/>
            <param type='begPts' val='bCtr'/><param type='endPts' val='tCtr'/></alg><shape type='conn' zOrderOff='-999'/></layoutNode>
        </forEach></if><else/></choose>
        <layoutNode><alg type='hierRoot'/>)" +
           TextNode("rect") +
           "<layoutNode><alg type='hierChild'/><forEach "
           "ref='each'/></layoutNode></layoutNode></forEach></layoutNode>";
}

// Flat children on an arc at the right.
inline std::string ArcLayout() {
    // Angles count clockwise from the top, so 90 degrees from 45 on end at 135 and have their
    // middle at the right.
    return R"(<layoutNode><alg type='cycle'><param type='stAng' val='45'/><param type='spanAng' val='90'/></alg>
        <constrLst><constr type='w' for='ch' forName='item' refType='w'/></constrLst>
        <forEach axis='ch' ptType='node'><layoutNode name='item'><alg type='composite'/><constrLst>
        <constr type='w' for='ch' forName='box' refType='w'/>
        <constr type='h' for='ch' forName='box' refType='w' fact='0.4'/></constrLst>)" +
           TextNode("ellipse") + "</layoutNode></forEach></layoutNode>";
}

inline std::string PyramidLayout() {
    return "<layoutNode><alg type='pyra'/><forEach axis='ch' ptType='node'><layoutNode><alg "
           "type='composite'/>" +
           TextNode("trapezoid") + "</layoutNode></forEach></layoutNode>";
}

// Each child is a heading over the list of its own, and both are as high as their font makes them.
inline std::string ListLayout() {
    // Only a child with children of its own gets the second box, which gathers all its descendants
    // as paragraphs and may grow in height by its rule. Parents {0, 1, 1, 1, 0, 0, 6} thus give 3
    // headings and 2 lists.
    return R"(<layoutNode><alg type='lin'><param type='linDir' val='fromT'/></alg><constrLst>
        <constr type='primFontSz' for='ch' val='65'/><constr type='w' for='ch' refType='w'/>
        <constr type='h' for='ch' refType='primFontSz' refFor='ch' fact='0.9'/></constrLst><forEach axis='ch' ptType='node'>)" +
           TextNode("roundRect", "<constrLst><constr type='h'/></constrLst>") +
           R"(<choose><if axis='ch' ptType='node' func='cnt' op='gte' val='1'><layoutNode>
        <alg type='tx'><param type='stBulletLvl' val='1'/></alg><shape type='rect' hideGeom='1'/><presOf axis='des' ptType='node'/>
        <ruleLst><rule type='h' val='INF'/></ruleLst></layoutNode></if></choose></forEach></layoutNode>)";
}

// Its frame is 1000, 2000, 11000, 8000.
inline DeckParts DiagramDeck(const std::string& data, const std::string& layout) {
    const std::string style =
        "<style><lnRef idx='1'><schemeClr val='tx1'/></lnRef><fillRef idx='1'/><fontRef "
        "idx='minor'/></style>";
    // The attributes of relIds name the diagram parts by their keys here. Tests replace a part or
    // add one, such as diagramDrawing1, by the same keys.
    return {{"theme1", Theme("FF0000")},
            {"slideMaster1", ""},
            {"slideLayout1", ""},
            {"slide1", Tree("<graphicFrame>" + Xfrm(1000, 2000, 10000, 6000) +
                            "<graphic><graphicData><relIds r:dm='diagramData1' "
                            "r:lo='diagramLayout1' r:qs='diagramQuickStyle1' "
                            "r:cs='diagramColors1'/></graphicData></graphic></graphicFrame>")},
            {"diagramData1", data},
            {"diagramLayout1", layout},
            {"diagramQuickStyle1", "<styleLbl name='node1'>" + style +
                                       "</styleLbl><styleLbl name='sibTrans2D1'>" + style +
                                       "</styleLbl><styleLbl name='parChTrans1D2'>" + style + "</styleLbl>"},
            {"diagramColors1",
             "<styleLbl name='node1'><fillClrLst><schemeClr val='accent1'/><srgbClr "
             "val='0000FF'/></fillClrLst></styleLbl>"}};
}

}  // namespace kx::pptx
