// The app's own documents: a zip package of XML parts and media, read into the word processor's model and
// written from it. format/ converts single elements in both directions; reader/ and writer/ process whole
// documents.
#pragma once

#include <memory>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

// Whether there is a note in the file, whatever its name. False for one that cannot be read.
bool IsNoteFile(const std::string& path);

// A locked note needs its password: kErrorPasswordNeeded without one, kErrorWrongPassword for another.
std::unique_ptr<DocumentFilter> OpenNotePackage(CWpDocument& document, const std::string& path,
                                                const std::string& password);

// Saves any text document as a note. A locked note stays locked. The cover is the one set by the app
// (DocumentGlobals::coverImagePath), or else the note's present one.
void TvkPackageSave(CWpDocument& document, const std::string& path);
// The same. False if a photo, a recording or the like is damaged in the old file: it goes along as far as it
// can be read.
bool SaveNote(CWpDocument& document, const std::string& path);
// Whether the app has deleted the file of a recording before any note had it.
bool HasLostRecordings(CWpDocument& document);

}  // namespace kx
