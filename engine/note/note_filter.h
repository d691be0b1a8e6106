// The app's own documents: a zip package of XML parts and media, read into the word processor's model and
// written from it. format/ has the vocabulary in both directions, reader/ and writer/ the two walks.
#pragma once

#include <memory>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

// A locked note needs its password: kErrorPasswordNeeded without one, kErrorWrongPassword for another.
std::unique_ptr<DocumentFilter> OpenNotePackage(CWpDocument& document, const std::string& path,
                                                const std::string& password);

// Of any text document. A locked note stays locked. The cover is the one that the app has named
// (DocumentGlobals::coverImagePath), else the one that the note has.
void TvkPackageSave(CWpDocument& document, const std::string& path);

}  // namespace kx
