// What the document does not know of the look of text: kinds and colours of underlines, double strikes,
// borders and emphasis marks. A mark in the text keeps that as the elements of a package's run
// (word::FileMark::look), so that it gets from either format into the other.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/office/doc/records/character_props.h"

namespace kx::doc {

// Empty for a look that the document knows.
std::string LookMarkup(const Chp& chp);
// The modifiers for such elements. An underline or strike that the text has lost since is not among them:
// `effects` are those that it has (CharEffect).
PropertyBuffer EncodeLookMarkup(std::string_view markup, uint16_t effects);

}  // namespace kx::doc
