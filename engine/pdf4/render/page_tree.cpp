#include "engine/pdf4/render/page_tree.h"

#include <PDFDoc.h>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

namespace kx::pdf {

namespace {

bool IsNode(const Object& object) {
    return object.isDict() && !object.isDict("Page") && object.getDict()->hasKey("Kids");
}

void MendPage(XRef& table, Ref place, Object page) {
    bool isSound = true;
    for (const char* const entry : {"Annots", "Contents"}) {
        const Object& value = page.dictLookupNF(entry);
        if (value.isRef() || value.isArray() || value.isNull()) continue;
        page.dictRemove(entry);
        isSound = false;
    }
    if (!isSound) table.setModifiedObject(&page, place);
}

Object NodeOf(XRef& table, const std::vector<Ref>& pages) {
    Array* const kids = new Array(&table);
    for (const Ref page : pages) kids->add(Object(page));
    Object node(new Dict(&table));
    node.dictSet("Kids", Object(kids));
    return node;
}

class PageTree {
public:
    PageTree(XRef& table, bool readsPages) : m_table(table), m_readsPages(readsPages) {}

    // Returns how many pages the node has.
    int mendNode(Ref place, Object node);
    // A page or node. A lost node is made anew from those that name it as their parent.
    Object read(Ref place);
    // Also makes lost nodes anew that only the root had listed.
    void replaceLostRoot(Ref place);

private:
    bool hasOnlyPages(const Object& kids, const Object& count);
    int64_t mendKid(Ref place);

    XRef& m_table;
    bool m_readsPages;
    // The page counts of the nodes that were reached, by object number: a damaged tree may have loops.
    std::map<int, int> m_counts;
    int m_depth = 0;
    // The pages and nodes below each node, by what they say themselves. Read when a node is lost.
    std::optional<std::map<int, std::vector<Ref>>> m_kidsOf;
};

std::map<int, std::vector<Ref>> FindKids(XRef& table) {
    std::map<int, std::vector<Ref>> kidsOf;
    for (int number = 1; number < table.getNumObjects(); ++number) {
        const XRefEntry& entry = *table.getEntry(number, false);
        if (entry.type == xrefEntryFree) continue;
        const Ref place{number, entry.type == xrefEntryUncompressed ? entry.gen : 0};
        const Object object = table.fetch(place);
        if (!object.isDict("Page") && !IsNode(object)) continue;
        if (const Object& parent = object.dictLookupNF("Parent"); parent.isRef())
            kidsOf[parent.getRef().num].push_back(place);
    }
    return kidsOf;
}

// A node that counts as many pages as it has kids is believed if the first of them is a page.
bool PageTree::hasOnlyPages(const Object& kids, const Object& count) {
    if (m_readsPages || !kids.isArray() || !count.isInt()) return false;
    const int length = kids.arrayGetLength();
    if (count.getInt() != length) return false;
    for (int i = 0; i < length; ++i)
        if (!kids.arrayGetNF(i).isRef()) return false;
    return length == 0 || !IsNode(read(kids.arrayGetNF(0).getRef()));
}

int PageTree::mendNode(Ref place, Object node) {
    constexpr int kDeepest = 200;
    const auto [known, isNew] = m_counts.try_emplace(place.num, 0);
    if (!isNew) return known->second;

    const Object kids = node.dictLookup("Kids"), written = node.dictLookup("Count");
    const int length = kids.isArray() ? kids.arrayGetLength() : 0;
    if (m_depth == kDeepest || hasOnlyPages(kids, written))
        return known->second = written.isInt() ? std::max(written.getInt(), 0) : 0;

    Array* const references = new Array(&m_table);
    Object mended(references);
    int64_t count = 0;
    ++m_depth;
    for (int i = 0; i < length; ++i) {
        const Object& kid = kids.arrayGetNF(i);
        if (!kid.isRef() && !kid.isDict()) continue;
        const Ref reference = kid.isRef() ? kid.getRef() : m_table.addIndirectObject(kid);
        references->add(Object(reference));
        count += mendKid(reference);
    }
    --m_depth;
    known->second = static_cast<int>(std::min<int64_t>(count, m_table.getNumObjects()));
    node.dictSet("Count", Object(known->second));
    node.dictSet("Kids", std::move(mended));
    // The core does not release what takes the place of a free entry.
    if (m_table.getEntry(place.num, false)->type == xrefEntryFree) m_table.add(place, 0, true);
    m_table.setModifiedObject(&node, place);
    return known->second;
}

Object PageTree::read(Ref place) {
    Object object = m_table.fetch(place);
    if (object.isDict() || place.num >= m_table.getNumObjects()) return object;
    if (!m_kidsOf) m_kidsOf = FindKids(m_table);
    const auto found = m_kidsOf->find(place.num);
    return found == m_kidsOf->end() ? std::move(object) : NodeOf(m_table, found->second);
}

void PageTree::replaceLostRoot(Ref place) {
    m_kidsOf = FindKids(m_table);
    std::vector<Ref> kids = (*m_kidsOf)[place.num];
    mendNode(place, NodeOf(m_table, kids));  // which reaches the lost nodes that others list
    for (const auto& [number, pages] : *m_kidsOf) {
        const Ref lost{number, 0};
        if (!m_counts.contains(number) && !m_table.fetch(lost).isDict()) kids.push_back(lost);
    }
    std::ranges::sort(kids, {}, &Ref::num);  // most programs number them as they follow each other
    m_counts.erase(place.num);
    mendNode(place, NodeOf(m_table, kids));
}

int64_t PageTree::mendKid(Ref place) {
    Object kid = read(place);
    if (IsNode(kid)) return mendNode(place, std::move(kid));
    if (!kid.isDict()) return 0;
    if (m_readsPages) MendPage(m_table, place, std::move(kid));
    return 1;
}

// The core needs a root that is a node, and an object of its own.
Ref ReplaceRoot(XRef& table, Object catalog, Object root) {
    if (root.isDict("Page")) {
        Array* const kids = new Array(&table);
        kids->add(catalog.dictLookupNF("Pages").copy());
        root = Object(new Dict(&table));
        root.dictSet("Kids", Object(kids));
    }
    const Ref place = table.addIndirectObject(root);
    catalog.dictSet("Pages", Object(place));
    table.setModifiedObject(&catalog, table.getRoot());
    return place;
}

void Mend(XRef& table, bool readsPages) {
    Object catalog = table.getCatalog();
    if (!catalog.isDict()) return;
    PageTree tree(table, readsPages);
    const Object& entry = catalog.dictLookupNF("Pages");
    Object root = entry.fetch(&table);
    if (entry.isRef() && !root.isDict() && entry.getRefNum() < table.getNumObjects())
        return tree.replaceLostRoot(entry.getRef());
    if (!root.isDict()) return;
    if (entry.isRef() && !root.isDict("Page")) {
        tree.mendNode(entry.getRef(), std::move(root));
    } else {
        const Ref place = ReplaceRoot(table, std::move(catalog), std::move(root));
        tree.mendNode(place, table.fetch(place));
    }
}

}  // namespace

void MendPageTree(XRef& table) { Mend(table, false); }

void MendPages(XRef& table) { Mend(table, true); }

}  // namespace kx::pdf
