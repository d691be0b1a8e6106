// The layout part of a diagram (ECMA-376 21.4.2): a small program of loops and conditions over the data
// model, which creates layout nodes, each with an algorithm, a shape and constraints. It is executed by
// evaluate.h.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/ooxml/diagram/data_model.h"

namespace kx::dml {

// clang-format off
enum class DiagramAxis : uint8_t {
    none, ancst, ancstOrSelf, ch, des, desOrSelf, follow, followSib, par, preced, precedSib, root, self
};

// Lengths are millimetres; font sizes and the margins of text are points.
enum class DiagramConstraintType : uint8_t {
    none, alignOff, b, begMarg, begPad, bendDist, bMarg, bOff, connDist, ctrX, ctrXOff, ctrY, ctrYOff, diam,
    endMarg, endPad, h, hArH, hOff, l, lMarg, lOff, primFontSz, pyraAcctRatio, r, rMarg, rOff, secFontSz,
    secSibSp, sibSp, sp, stemThick, t, tMarg, tOff, w, wArH, wOff, userA, userZ = userA + 25
};
// clang-format on

// A path from one point to others: each step follows an axis from all points found by the one before.
struct DiagramIterator {
    struct Step {
        DiagramAxis axis = DiagramAxis::none;
        DiagramPointType ptType = DiagramPointType::all;
        int32_t st = 1;   // from the end when negative
        int32_t cnt = 0;  // 0 for all
        int32_t step = 1;
        bool hideLastTrans = true;
    };

    std::vector<Step> steps;
};

// The layout nodes that a constraint sets, or reads.
struct DiagramNodeFilter {
    enum class Relation : uint8_t { self, ch, des };

    Relation relation = Relation::self;
    std::string name;  // empty for any
    DiagramPointType ptType = DiagramPointType::all;
};

struct DiagramConstraint {
    enum class Operator : uint8_t { none, equ, gte, lte };

    DiagramNodeFilter target;
    DiagramConstraintType type = DiagramConstraintType::none;
    DiagramNodeFilter reference;
    DiagramConstraintType refType = DiagramConstraintType::none;
    Operator op = Operator::none;
    double fact = 1;
    std::optional<double> val;
    bool isUnbounded = false;  // "INF": as much as the content needs
};

// The limit `val` to which a value may be changed when the content does not fit.
struct DiagramRule : DiagramConstraint {};

struct DiagramAlgorithm {
    enum class Type : uint8_t { none, composite, conn, cycle, hierChild, hierRoot, lin, pyra, snake, sp, tx };

    Type type = Type::none;
    std::map<std::string, std::string, std::less<>> params;

    std::string_view param(std::string_view name, std::string_view fallback = {}) const;
    double number(std::string_view name, double fallback) const;
};

struct DiagramShapeSpec {
    std::string type;  // the name of a preset, or "conn"; empty for a node that is not drawn
    int32_t rot = 0;   // degrees
    int32_t zOrderOff = 0;
    bool hideGeom = false;
    std::map<int32_t, double> adj;  // by their index, from 1
};

struct DiagramLayoutNode {
    std::string name;
    std::string styleLbl;
    bool childrenInReverse = false;  // the first is drawn on top
};

struct DiagramForEach {
    std::string name;
    std::string ref;  // the loop that is repeated here, for recursion
    DiagramIterator points;
};

struct DiagramChoose {};

// An "else" has no function, and is always true.
struct DiagramIf {
    enum class Function : uint8_t { none, cnt, depth, maxDepth, pos, posEven, posOdd, revPos, var };
    enum class Operator : uint8_t { none, equ, gt, gte, lt, lte, neq };

    DiagramIterator points;
    Function func = Function::none;
    std::string arg;
    Operator op = Operator::none;
    std::string val;
};

// Selects the points whose text the shape shows.
struct DiagramPresOf {
    DiagramIterator points;
};

class DiagramStatement : public ElementHandler {
public:
    std::variant<DiagramLayoutNode, DiagramForEach, DiagramChoose, DiagramIf, DiagramAlgorithm,
                 DiagramShapeSpec, DiagramPresOf, DiagramConstraint, DiagramRule, DiagramLayoutVars>
        what;
    std::vector<DiagramStatement> body;

    void startElement(ElementEvent& event) override;
};

// The handler of the part: its body is the root node.
using DiagramLayoutDef = DiagramStatement;

}  // namespace kx::dml
