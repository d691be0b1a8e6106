// Tells what a document holds besides its text, so that a save can say what it has left out.
#pragma once

#include "engine/xwp/model/contents.h"

namespace kx {

class CWpDocument;

// What no reader tells (ContentsHolder), beside the kinds of Content.
enum WrittenContent : uint16_t {
    // Of drop-down lists, of which the text shows one:
    kFormChoices = 0x800,      // those of form fields,
    kControlChoices = 0x1000,  // and of content controls
    kPageLabels = 0x2000,      // names and tags of a note's pages
    kLinkAddresses = 0x4000,   // that do not stand in the text
    kTrackedChanges = 0x8000,  // else they are saved as if they were accepted
};

// Of these kinds.
Contents ContentsOf(CWpDocument& document, Contents asked);

}  // namespace kx
