// Creates the numbers and bullets of list paragraphs. Numbers are counted in the order in which paragraphs
// are read, and all instances of one definition share its counters.
#pragma once

#include <bitset>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/text/list_counter.h"
#include "engine/xwp/text/numbering.h"

namespace kx {
class CLine;
class CWpDocument;
}  // namespace kx

namespace kx::word {

constexpr int32_t kListLevelCount = 9;

struct LevelFormat {
    NumberFormat format = NumberFormat::decimal;
    std::u16string pattern;  // as CNumberingLevel::pattern, or the text of a bullet
    char16_t follower = 0;   // between label and text; 0 for nothing
    int32_t start = 0;
    bool restarts = false;  // at the first paragraph of this instance
    int32_t left = 0;       // twips
    int32_t firstLine = 0;
    ParaAlign align = ParaAlign::left;       // whether the label begins, ends or has its middle at its place
    bool isAllDecimal = false;               // its labels show the numbers of all levels as decimal ones
    int32_t restartLevel = kListLevelCount;  // it begins again after an item of a level below this
    std::u16string font;                     // its labels' own; empty for that of the text
};

// A list to which paragraphs refer: a definition with the overrides of the instance.
struct ListInstance {
    // From the first level on. Those of the file that are not added do not exist.
    void addLevel(int32_t level, const LevelFormat& format);

    const void* definition = nullptr;            // only identifies instances that share counters
    CNumberingDef inModel = {};                  // without a look for labels
    std::bitset<kListLevelCount> levels = {};    // those that exist
    std::bitset<kListLevelCount> restarts = {};  // at the first paragraph of this instance
};

class ListCounters {
public:
    struct Item {
        int32_t number = 0;
        bool restarts = false;  // because the file says so
        std::u16string label;   // without what is between it and the text
    };
    // The instance has this level, and stays where it is.
    Item next(const ListInstance& list, int32_t level);
    // Counts the item only if that is its label. Space at the end does not matter.
    bool continueWith(const ListInstance& list, int32_t level, std::u16string_view label);
    // The numbers at the last item of the list.
    ListNumbers numbers(const ListInstance& list) {
        return m_counters[list.definition].numbers(list.inModel);
    }
    // Counts the item in its list of the model (CLine::m_nBulletId), where fewer items may be counted
    // together. Returns whether it has the number that follows there.
    bool followsInModel(int32_t listId, const CNumberingDef& list, int32_t level, int32_t number);

private:
    std::map<const void*, ListCounter> m_counters;
    std::map<int32_t, ListCounter> m_inModel;
    std::set<std::pair<const ListInstance*, int32_t>> m_usedLevels;
};

class ListLabels {
public:
    explicit ListLabels(CWpDocument& document) : m_document(document) {}

    // Makes the empty line the next item of its list, and adds its label. The instance must have this level,
    // and keep its address.
    void addLabel(const ListInstance& list, int32_t level, CCharAttr look, CLine& line);
    // Each header and footer counts its items on its own.
    ListCounters& counters() { return m_counters; }

private:
    int32_t definitionId(const ListInstance& list, int32_t level, int32_t labelAttr);

    CWpDocument& m_document;
    ListCounters m_counters;
    // By the attribute of a bullet, too, or 0 for a number.
    std::map<std::pair<const ListInstance*, int32_t>, int32_t> m_definitionIds;
    std::map<std::pair<const void*, int32_t>, int32_t> m_sharedIds;
};

}  // namespace kx::word
