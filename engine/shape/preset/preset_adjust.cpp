/*
 * Finds, by the name of a preset shape, the rules for adjust values that are counted in a square
 * of 21600 units. Two tables hold these rules as text: one for shapes whose corners keep their
 * proportions, one for shapes that stretch. Most rows end in "becomes" and convert the values,
 * usually to 100,000ths; a few, such as trapezoid, heart and circularArrow, give a path of their
 * own instead. The first lookup parses both tables into one map, and later ones only search it. To
 * change a shape, edit its row; which table it stands in decides the flag that callers get with
 * it.
 */
#include "engine/shape/preset/preset_adjust.h"

#include <algorithm>
#include <map>
#include <span>
#include <string>

namespace kx {

namespace {

// From the units of the square to 100,000ths.
constexpr std::string_view kUnit = "unit = 100000/21600\n";

// One row of the tables, for all shapes that share a rule. Both members are views of string
// literals, so the tables cost nothing until FindBinaryPreset() parses them. The order of values
// matters on both sides and may differ: rightArrow takes x before y, but gives the result of y
// first. Its defaults of 16200 and 5400 become (10800 - 5400)*2*unit = 50000 and (21600 -
// 16200)*unit = 25000.
struct BinaryShape {
    // Exactly one space goes between two names: a second one, or one in front, would enter an
    // empty name in the map. A name should stand in one row only, as the first row with it wins.
    std::string_view names;  // with spaces between them
    // May use `unit`, about 4.63, without defining it, because kUnit is put in front of each
    // notation: the default corner of 3600 for roundRect becomes 16667. Angles don't use it. They
    // come in 65536ths of a degree and become 60,000ths: the default start of arc, -5898240, is
    // -90 degrees or -5400000, and a full turn more makes it 16200000. A row needs no adjust
    // values at all, as star5 shows with its three constants.
    std::string_view notation;
};

// clang-format off

// Their corners are as wide as high, whatever the shape's proportions.
constexpr BinaryShape kEvenShapes[] = {

{"roundRect plaque bracketPair", R"(adjust corner = 3600
becomes corner*unit)"},
{"octagon", R"(adjust corner = 6326
becomes corner*unit)"},
{"cube plus", R"(adjust size = 5400
becomes size*unit)"},
{"bevel verticalScroll horizontalScroll", R"(adjust size = 2700
becomes size*unit)"},
{"bracePair", R"(adjust size = 1800
becomes size*unit)"},

};

// These are drawn in the square and stretched.
constexpr BinaryShape kStretchedShapes[] = {

{"donut sun", R"(adjust size = 5400
becomes size*unit)"},
{"noSmoking", R"(adjust size = 2700
becomes size*unit)"},
{"triangle moon", R"(adjust x = 10800
becomes x*unit)"},
{"parallelogram hexagon", R"(adjust x = 5400
becomes x*unit)"},
{"trapezoid", R"(adjust x = 5400
x2 = r - x
text x t x2 b
handle x b: x x 0 10800
path: M l t L r t x2 b x b Z)"},
{"can", R"(adjust y = 5400
becomes y*unit)"},
{"foldedCorner", R"(adjust x = 18900
becomes (21600 - x)*unit)"},
{"leftBracket rightBracket", R"(adjust y = 1800
becomes y*unit)"},
{"leftBrace rightBrace", R"(adjust y = 1800, middle = 10800
becomes y*unit, middle*unit)"},
{"smileyFace", R"(adjust mouth = 17520
becomes (mouth - 16515)*4653/1005)"},
{"arc", R"(adjust start = -5898240, end = 0
s = start*60000/65536; e = end*60000/65536
becomes if(s + 1, s, s + 360d), if(e + 1, e, e + 360d))"},
{"blockArc", R"(adjust start = 11796480, radius = 5400
s = start*60000/65536; e = 180d - s
becomes if(s + 1, s, s + 360d), if(e + 1, e, e + 360d), (10800 - radius)*unit)"},

{"bentConnector3 bentConnector4 bentConnector5 curvedConnector3 curvedConnector4 curvedConnector5",
R"(adjust a = 10800, b = 10800, c = 10800
becomes a*unit, b*unit, c*unit)"},

{"rightArrow stripedRightArrow notchedRightArrow", R"(adjust x = 16200, y = 5400
becomes (10800 - y)*2*unit, (21600 - x)*unit)"},
{"leftArrow", R"(adjust x = 5400, y = 5400
becomes (10800 - y)*2*unit, x*unit)"},
{"upArrow", R"(adjust y = 5400, x = 5400
becomes (10800 - x)*2*unit, y*unit)"},
{"downArrow", R"(adjust y = 16200, x = 5400
becomes (10800 - x)*2*unit, (21600 - y)*unit)"},
{"leftRightArrow", R"(adjust x = 4320, y = 5400
becomes (10800 - y)*2*unit, x*unit)"},
{"upDownArrow", R"(adjust x = 5400, y = 4320
becomes (10800 - x)*2*unit, y*unit)"},
{"homePlate chevron", R"(adjust x = 16200
becomes (21600 - x)*unit)"},
{"quadArrow", R"(adjust head = 6480, shaft = 8640, tip = 4320
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit)"},
{"leftRightUpArrow", R"(adjust head = 6480, shaft = 8640, tip = 6171
s = r - head; x1 = tip*s/21600; x2 = r - x1; x3 = r - shaft
y1 = head*21600/s; y2 = shaft*21600/s; y3 = 10800*21600/s; y4 = x3*21600/s
text x1 y2 x2 y4
path: M hc t L head tip shaft tip shaft y2 x1 y2 x1 y1 l y3 x1 b x1 y4 x2 y4 x2 b r y3 x2 y1 x2 y2 x3 y2
  x3 tip s tip Z)"},
{"leftUpArrow", R"(adjust head = 9257, shaft = 18514, tip = 6171
becomes (2*shaft - head - 21600)*unit, (21600 - head)/2*unit, tip*unit)"},
{"bentUpArrow", R"(adjust head = 9257, shaft = 18514, tip = 7200
becomes (2*shaft - head - 21600)*unit, (21600 - head)/2*unit, tip*unit)"},
{"bentArrow", R"(adjust x = 15100, y = 2900
becomes (6079 - y)*2*unit, 6079*unit, (21600 - x)*unit, 43750)"},
{"heart", R"(text 5037 2277 16557 13677
path: M 10860 2187 C 10451 1746 9529 1018 9015 730 7865 152 6685 0 5415 0 4175 152 2995 575 1967 1305 1150 2187
  575 3222 242 4220 0 5410 242 6560 575 7597 L 10860 b 20995 7597 C 21480 6560 r 5410 21480 4220 21115 3222
  20420 2187 19632 1305 18575 575 17425 152 16275 0 15005 0 13735 152 12705 730 12176 1018 11254 1746 10860
  2187 Z)"},
{"uturnArrow", R"(path: M 15662 14285 L r 8310 18630 8310 A 9380 8310 0 -90d 9250 8485 270d -90d L l b 6110 b
  6110 8310 A 2797 2468 180d 90d L 9725 5842 A 2795 2468 270d 90d L 9725 8310 Z)"},
{"circularArrow", R"(adjust start = -11796480, end = 0, radius = 5400
s = start*60000/65536; e = end*60000/65536; turn = if(e - s, e - s, e - s + 360d)
half = (16200 - radius)/2; middle = (10800 + radius)/2; ux = cos(e); uy = sin(e)
x1 = hc + 10800*cos(s); y1 = vc + 10800*sin(s); x2 = hc + 13500*ux; y2 = vc + 13500*uy
x3 = hc + middle*ux - half*uy; y3 = vc + middle*uy + half*ux
x4 = x2 - 2*half*ux; y4 = y2 - 2*half*uy; x5 = hc + radius*ux; y5 = vc + radius*uy; back = -turn
path: M x1 y1 A 10800 10800 s turn L x2 y2 x3 y3 x4 y4 x5 y5 A radius radius e back Z)"},
{"curvedRightArrow", R"(adjust a = 13000, b = 19400, x = 16458
becomes (2*b - a - 21600)*unit, (21600 - a)*unit, (21600 - x)*unit)"},
{"curvedLeftArrow", R"(adjust a = 12960, b = 19440, x = 7200
becomes (2*b - a - 21600)*unit, (21600 - a)*unit, x*unit)"},
{"curvedUpArrow", R"(adjust a = 12960, b = 19440, y = 7200
becomes (2*b - a - 21600)*unit, (21600 - a)*unit, y*unit)"},
{"curvedDownArrow", R"(adjust a = 13000, b = 19400, y = 14300
becomes (2*b - a - 21600)*unit, (21600 - a)*unit, (21600 - y)*unit)"},

{"leftArrowCallout", R"(adjust box = 7200, head = 5400, tip = 3600, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit, (21600 - box)*unit)"},
{"rightArrowCallout", R"(adjust box = 14400, head = 5400, tip = 18000, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, (21600 - tip)*unit, box*unit)"},
{"upArrowCallout", R"(adjust box = 7200, head = 5400, tip = 3600, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit, (21600 - box)*unit)"},
{"downArrowCallout", R"(adjust box = 14400, head = 5400, tip = 18000, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, (21600 - tip)*unit, box*unit)"},
{"leftRightArrowCallout", R"(adjust box = 5400, head = 5400, tip = 2700, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit, (10800 - box)*2*unit)"},
{"upDownArrowCallout", R"(adjust box = 5400, head = 5400, tip = 2700, shaft = 8100
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit, (10800 - box)*2*unit)"},
{"quadArrowCallout", R"(adjust box = 5400, head = 8100, tip = 2700, shaft = 9450
becomes (10800 - shaft)*2*unit, (10800 - head)*unit, tip*unit, (10800 - box)*2*unit)"},

{"wedgeEllipseCallout cloudCallout", R"(adjust x = 1350, y = 25920
becomes (x - 10800)*unit, (y - 10800)*unit)"},
// A pointer that ends inside the text isn't drawn: it goes to the side.
{"wedgeRectCallout", R"(adjust x = 1400, y = 25920
inside = min(min(x, r - x), min(y, b - y)) + 1
becomes if(inside, 50000, (x - 10800)*unit), if(inside, 0, (y - 10800)*unit))"},
{"wedgeRoundRectCallout", R"(adjust x = 1400, y = 25920
inside = min(min(x, r - x), min(y, b - y)) + 1
becomes if(inside, 50000, (x - 10800)*unit), if(inside, 0, (y - 10800)*unit), 16667)"},
{"callout1 accentCallout1 accentBorderCallout1", R"(adjust x1 = -8280, y1 = 24300, x2 = -1800, y2 = 4050
becomes y2*unit, x2*unit, y1*unit, x1*unit)"},
{"borderCallout1", R"(adjust x1 = -1800, y1 = 24300, x2 = -1800, y2 = 4050
becomes y2*unit, x2*unit, y1*unit, x1*unit)"},
{"callout2 accentCallout2 borderCallout2 accentBorderCallout2",
R"(adjust x1 = -10080, y1 = 24300, x2 = -3600, y2 = 4050, x3 = -1800, y3 = 4050
becomes y3*unit, x3*unit, y2*unit, x2*unit, y1*unit, x1*unit)"},
{"callout3 accentCallout3 borderCallout3 accentBorderCallout3",
R"(adjust x1 = 23400, y1 = 24500, x2 = 25200, y2 = 21600, x3 = 25200, y3 = 4000, x4 = 23400, y4 = 4000
becomes y4*unit, x4*unit, y3*unit, x3*unit, y2*unit, x2*unit, y1*unit, x1*unit)"},

// It has one form only, whatever values newer programs store with it.
{"star5", "becomes 19098, 105146, 110557"},
{"star4", R"(adjust edge = 8100
becomes (10800 - edge)*unit)"},
{"star8 star16 star24 star32", R"(adjust edge = 2500
becomes (10800 - edge)*unit)"},
{"wave", R"(adjust y = 2809, x = 10800
becomes y*unit, (x - 10800)*unit)"},
{"doubleWave", R"(adjust y = 1400, x = 10800
becomes y*unit, (x - 10800)*unit)"},
{"ribbon", R"(adjust x = 5400, y = 2700
becomes y*unit, (10800 - x)*2*unit)"},
{"ribbon2", R"(adjust x = 5400, y = 18900
becomes (21600 - y)*unit, (10800 - x)*2*unit)"},
{"ellipseRibbon", R"(adjust x = 5400, y = 5400, curve = 18900
becomes y*unit, (10800 - x)*2*unit, (21600 - curve)*unit)"},
{"ellipseRibbon2", R"(adjust x = 5400, y = 16200, curve = 2700
becomes (21600 - y)*unit, (10800 - x)*2*unit, curve*unit)"},

};
// clang-format on

}  // namespace

// Returns null for a name that is in neither table, so callers must check. The name has to match
// exactly, including case. The result belongs to the map, which doesn't change once it is built:
// callers may keep the pointer while the program runs, and must not delete it.
const BinaryPreset* FindBinaryPreset(std::string_view name) {
    // Built once, on the first call, whichever name that asks for; so that call pays for parsing
    // every row. The language makes other threads wait until the map is complete, and after that
    // it is only read, so searching needs no lock.
    static const std::map<std::string_view, BinaryPreset> presets = [] {
        // The keys are views too and point into the names of the tables. That works because string
        // literals last as long as the program; names put together at run time would leave
        // dangling keys.
        std::map<std::string_view, BinaryPreset> all;
        // The flag comes from the table, not from the row, so moving a row to the other table
        // changes how its shape is proportioned, even with the same notation.
        auto add = [&all](std::span<const BinaryShape> shapes, bool isStretched) {
            for (const BinaryShape& shape : shapes) {
                // Parsed once for each row and then copied for each of its names. The joined text
                // is a temporary that ends with this statement, so the definition must own
                // whatever it keeps. kUnit ends in a line break, without which it would run into
                // the first line of the notation.
                const BinaryPreset preset{
                    ShapeDefinition::parse(std::string(kUnit) + std::string(shape.notation)), isStretched};
                for (std::string_view names = shape.names; !names.empty();) {
                    // At the last name find() returns npos, and substr() then takes all that is
                    // left.
                    const std::string_view one = names.substr(0, names.find(' '));
                    // Does nothing if the name is there already: an earlier row wins over a later
                    // one, and kEvenShapes over kStretchedShapes.
                    all.emplace(one, preset);
                    // Skips the name and the space after it. The last name has no such space, and
                    // removing more than is left is undefined, hence the minimum. With "donut sun"
                    // the first round removes 6 of 9 characters, and the second removes 3 rather
                    // than 4, which empties the view and ends the loop.
                    names.remove_prefix(std::min(names.size(), one.size() + 1));
                }
            }
        };
        add(kEvenShapes, false);
        add(kStretchedShapes, true);
        return all;
    }();
    auto found = presets.find(name);
    return found == presets.end() ? nullptr : &found->second;
}

}  // namespace kx
