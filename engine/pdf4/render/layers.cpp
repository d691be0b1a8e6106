/*
 * Goes through the usage entries of the default configuration in the catalog and, for those made
 * for viewing, switches the layers they list on or off. The new state comes from the layer and not
 * from the entry, so a layer that is listed twice ends up the same.
 */
#include "engine/pdf4/render/layers.h"

#include <OptionalContent.h>
#include <PDFDoc.h>

namespace kx::pdf {

namespace {

bool HasName(const Object& names, const char* name) {
    for (int i = 0; names.isArray() && i < names.arrayGetLength(); ++i)
        if (names.arrayGet(i).isName(name)) return true;
    return false;
}

void SetForViewing(OCGs& layers, const Object& references) {
    for (int i = 0; references.isArray() && i < references.arrayGetLength(); ++i) {
        // Kept as an unresolved reference, because the layers are looked up by it and not by their
        // dictionary.
        const Object& reference = references.arrayGetNF(i);
        OptionalContentGroup* const layer =
            reference.isRef() ? layers.findOcgByRef(reference.getRef()) : nullptr;
        // Layers that are unknown or have no setting for viewing keep their present state.
        if (!layer || layer->getViewState() == OptionalContentGroup::ocUsageUnset) continue;
        layer->setState(layer->getViewState() == OptionalContentGroup::ocUsageOn ? OptionalContentGroup::On
                                                                                 : OptionalContentGroup::Off);
    }
}

}  // namespace

void SetLayersForViewing(PDFDoc& document) {
    OCGs* const layers = document.getOptContentConfig();
    const Object catalog = document.getXRef()->getCatalog();
    if (!layers || !catalog.isDict()) return;
    const Object properties = catalog.dictLookup("OCProperties");
    const Object standard = properties.isDict() ? properties.dictLookup("D") : Object(objNull);
    const Object uses = standard.isDict() ? standard.dictLookup("AS") : Object(objNull);
    for (int i = 0; uses.isArray() && i < uses.arrayGetLength(); ++i) {
        const Object use = uses.arrayGet(i);
        if (use.isDict() && use.dictLookup("Event").isName("View") &&
            HasName(use.dictLookup("Category"), "View"))
            SetForViewing(*layers, use.dictLookup("OCGs"));
    }
}

}  // namespace kx::pdf
