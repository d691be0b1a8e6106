// Carries a change into an element of a source. The element is written from the model twice, as it was read
// and as it is now. Only the attributes and children in which the two differ are replaced, so whatever the
// model does not know, or knows only resolved, stays: theme colours, inherited formats, effects, extensions.
// It knows the content of slides, drawings and charts; any other element is replaced as a whole.
#pragma once

#include <string>
#include <string_view>

#include "engine/ooxml/writer/xml_source.h"

namespace kx {

struct Change {
    XmlSource before, after;

    Change child(std::string_view name) const { return {before.child(name), after.child(name)}; }
    bool isNone() const { return before.text == after.text; }
};

// `source` may be missing. `except` names attributes and children that stay anyway, with blanks between them.
std::string MergeElement(XmlSource source, const Change& change, std::string_view except = {});

// With `child` where the schema wants one of this name, in place of those that it excludes. `child` is empty
// for none.
std::string WithChild(XmlSource parent, std::string_view name, std::string_view child);
// With the change of one child merged into its own.
std::string WithMergedChild(XmlSource parent, std::string_view name, const Change& ofParent,
                            std::string_view except = {});

}  // namespace kx
