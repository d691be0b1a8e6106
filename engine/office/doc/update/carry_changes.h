// What the document does not know of a look stays in the file when the user changes another side of it.
#pragma once

#include <optional>
#include <vector>

#include "engine/office/doc/records/modifiers.h"

namespace kx::doc {

struct Modifier {
    SprmCode code;
    Grpprl bytes;  // with the code
};
std::vector<Modifier> SplitModifiers(Grpprl list);
// The modifiers of a list that belong to characters, or to paragraphs and their rows. A piece of the text has
// both in one list.
PropertyBuffer ModifiersOfGroup(Grpprl list, Sprm::Group group);
// Where the stream "Data" has what a character shows. For the sign of a shape, its number.
std::optional<uint32_t> PicLocationOf(Grpprl chpx);

// The modifiers of a paragraph that the document's model does not know.
PropertyBuffer UnknownModifiers(Grpprl papx);

// The modifiers of a row, or of a paragraph in a floating table, with the table's position taken from
// `other`.
PropertyBuffer WithPlaceOf(Grpprl other, Grpprl list);

// The modifiers of a stretch of text or of a paragraph, changed as those that the document had for it have
// changed to those that it has now.
PropertyBuffer CarryChanges(Grpprl inFile, Grpprl former, Grpprl present);

}  // namespace kx::doc
