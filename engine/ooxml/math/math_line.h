// A formula in one line of text, as people write it where they have no formulas: a fraction as "(a+b)/2", a
// root as "√(x+1)", indices and powers as lowered and raised text. Where only the places of the signs on the
// paper tell what belongs together, the line has parentheses, spaces or separators instead.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

struct MathRun {
    std::u16string text;   // with '\v' for a line break
    uint16_t effects = 0;  // CharEffect: italic, raised, lowered or struck through
    // Which properties of a text it has, counted from 1; 0 for a text without any. A sign that is no text of
    // the formula looks like its neighbour.
    int32_t look = kLikeNeighbour;

    static constexpr int32_t kLikeNeighbour = -1;
};

using MathRuns = std::vector<MathRun>;

// A formula, or a part of one such as a numerator.
class MathLine {
public:
    bool isEmpty() const { return m_items.empty(); }
    MathRuns runs() const;

    void addText(MathRun run);
    void add(const MathLine& line);
    void addFraction(const MathLine& above, const MathLine& below);
    void addRoot(const MathLine& degree, const MathLine& of);
    void addScripts(const MathLine& base, const MathLine& lowered, const MathLine& raised);
    // Before the base, as the numbers of an isotope.
    void addLeadingScripts(const MathLine& lowered, const MathLine& raised, const MathLine& base);
    // A sum, an integral and the like.
    void addOperator(std::u16string_view sign, const MathLine& from, const MathLine& to, const MathLine& of);
    void addFunction(const MathLine& name, const MathLine& of);
    void addBracketed(std::u16string_view opening, const std::vector<MathLine>& parts,
                      std::u16string_view separator, std::u16string_view closing);
    // A matrix, or the lines of a system of equations or a binomial coefficient.
    void addRows(const std::vector<std::vector<MathLine>>& rows);
    // A sign above or below all of the base: a bar, an arrow, a brace, which becomes a pair of them.
    void addAccent(const MathLine& base, std::u16string_view sign);

private:
    enum class Kind : uint8_t {
        plain,
        fraction,
        rows,
        applied,         // a function or a root: what follows must not seem to belong to it
        leadingScripts,  // which must not seem to belong to what is before them
    };
    struct Item {
        Kind kind;
        MathRuns runs;
    };

    void add(Kind kind, MathRuns runs);
    MathRuns asBase() const;
    static void join(MathRuns& line, const Item& item, const Item* next);
    static void joinFraction(MathRuns& line, const Item& fraction, const Item* next);

    std::vector<Item> m_items;
};

}  // namespace kx
