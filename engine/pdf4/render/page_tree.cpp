#include "engine/pdf4/render/page_tree.h"

#include <PDFDoc.h>

#include <algorithm>

namespace kx::pdf {

namespace {

int CountPages(const Object& kids) {
    int64_t count = 0;
    for (int i = 0; i < kids.arrayGetLength(); ++i) {
        const Object kid = kids.arrayGet(i);
        if (!kid.isDict()) continue;
        const bool isNode = kid.getDict()->hasKey("Kids");
        const Object pages = kid.dictLookup("Count");
        count += !isNode ? 1 : pages.isInt() ? std::max(pages.getInt(), 0) : 0;
    }
    return static_cast<int>(std::min<int64_t>(count, INT32_MAX));
}

}  // namespace

void MendPageTree(XRef& table) {
    const Object catalog = table.getCatalog();
    if (!catalog.isDict() || !catalog.dictLookupNF("Pages").isRef()) return;
    const Ref place = catalog.dictLookupNF("Pages").getRef();
    Object root = table.fetch(place);
    const Object kids = root.isDict() ? root.dictLookup("Kids") : Object(objNull);
    if (!kids.isArray()) return;

    bool areAllReferences = true;
    for (int i = 0; i < kids.arrayGetLength(); ++i) areAllReferences &= kids.arrayGetNF(i).isRef();
    const Object count = root.dictLookup("Count");
    if (areAllReferences && count.isInt() && count.getInt() >= kids.arrayGetLength()) return;

    Array* const references = new Array(&table);
    Object mended(references);
    for (int i = 0; i < kids.arrayGetLength(); ++i) {
        const Object& kid = kids.arrayGetNF(i);
        if (kid.isRef()) references->add(kid.copy());
        if (kid.isDict()) references->add(Object(table.addIndirectObject(kid)));
    }
    root.dictSet("Count", Object(CountPages(mended)));
    root.dictSet("Kids", std::move(mended));
    table.setModifiedObject(&root, place);
}

}  // namespace kx::pdf
