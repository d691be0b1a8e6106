// The objects of a note, and the named values that the app keeps with them. Functions without an id use the
// target object: the first selected one, else the one whose text is being edited. Ids and indexes come from
// the app and may be any number. Every change marks the document modified. Texts are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/api/protocol/note_info.h"

namespace kx {

class CWpDocument;

// ---- Objects

VxObjectAtPoint GetObjectTypeAtPoint(CWpDocument& document, VxPoint point);
// The id of the first selected object, or -1.
int32_t GetTavloObjID(CWpDocument& document);
// In pixels of the view.
std::optional<VxPoint> GetObjectSizeOfId(CWpDocument& document, int32_t id);

// The type that the app has given the object: video, clip art, signature and so on.
int32_t GetTavloObjType(CWpDocument& document);
bool SetObjectType(CWpDocument& document, int32_t id, int32_t type);
bool IsSignature(CWpDocument& document, int32_t id);

// Empty for an object without text.
std::optional<std::string> GetSelectedObjectText(CWpDocument& document);
std::optional<std::string> GetObjectTextOfId(CWpDocument& document, int32_t id, bool withListLabels);
VxObjectImage GetImageOfObjectId(CWpDocument& document, int32_t id);
// The file name without its folder.
std::optional<std::string> GetClipArtFileName(CWpDocument& document);

// Disables rotating or resizing for all objects of this type.
void DisableTavloObjectRotate(CWpDocument& document, int32_t type);
void DisableTavloObjectResize(CWpDocument& document, int32_t type);

// ---- Named values

int32_t GetSelectedDataCount(CWpDocument& document);
// No value for an index outside the list; an empty text if there is no target object.
std::optional<std::string> GetObjectNameString(CWpDocument& document, int32_t index);
// Adds the name if it is new. Returns its index, or -1 if there is no target object.
int32_t SetObjectNameString(CWpDocument& document, const std::string& name);
// Also deletes its value.
void DeleteObjectName(CWpDocument& document, const std::string& name);

std::optional<VxObjectValue> GetObjectValueData(CWpDocument& document, const std::string& name);
// Returns false if the name does not exist.
bool SetObjectValueData(CWpDocument& document, const std::string& name, const VxObjectValue& value);

std::optional<VxObjectValue> GetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id,
                                               const std::string& name);
// Adds the name if it is new. Returns false if there is no such object.
bool SetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id, const std::string& name,
                       const VxObjectValue& value);

}  // namespace kx
