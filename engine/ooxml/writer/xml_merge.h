// Merges a change into an element of the original file. The element is written from the model twice, as it
// was read and in its present state. Only the attributes and children in which these differ are replaced, so
// content that the model does not support, or has only in resolved form, is preserved: theme colours,
// inherited formats, effects, extensions. Supports the elements of slides, drawings and charts; any other
// element is replaced as a whole.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/xml/xml_source.h"

namespace kx {

struct Change {
    XmlSource before, after;

    Change child(std::string_view name) const { return {before.child(name), after.child(name)}; }
    bool isNone() const { return before.text == after.text; }
};

// `source` may be missing. `except` is a list of attributes and children, separated by blanks, that are
// always kept.
std::string MergeElement(XmlSource source, const Change& change, std::string_view except = {});

// Returns the element with `child` at the position of this name in the schema, replacing those that it
// excludes. An empty `child` only removes these.
std::string WithChild(XmlSource parent, std::string_view name, std::string_view child);
// Returns the element with the change of one child merged.
std::string WithMergedChild(XmlSource parent, std::string_view name, const Change& ofParent,
                            std::string_view except = {});

}  // namespace kx
