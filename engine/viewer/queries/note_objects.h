// The objects of a note, and the named values that the app keeps with them. What takes no id works on the
// target object: the first selected one, else the one whose text is being edited. Ids and indexes are the
// app's and may be any number. Every change marks the document modified. Texts are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/api/protocol/note_info.h"

namespace kx {

class CWpDocument;
struct EngineContext;

// ---- Objects

VxObjectAtPoint GetObjectTypeAtPoint(CWpDocument& document, VxPoint point);
// Of the first selected object; -1 without one.
int32_t GetTavloObjID(CWpDocument& document);
// In pixels of the view.
std::optional<VxPoint> GetObjectSizeOfId(CWpDocument& document, const EngineContext& context, int32_t id);

// The type that the app has given the object: video, clip art, signature and so on.
int32_t GetTavloObjType(CWpDocument& document);
bool SetObjectType(CWpDocument& document, int32_t id, int32_t type);
bool IsSignature(CWpDocument& document, int32_t id);

// Nothing for an object without text.
std::optional<std::string> GetSelectedObjectText(CWpDocument& document);
std::optional<std::string> GetObjectTextOfId(CWpDocument& document, int32_t id, bool withListLabels);
VxObjectImage GetImageOfObjectId(CWpDocument& document, int32_t id);
// Without its folder.
std::optional<std::string> GetClipArtFileName(CWpDocument& document);

// Keeps the user from it, for all objects of this type.
void DisableTavloObjectRotate(CWpDocument& document, int32_t type);
void DisableTavloObjectResize(CWpDocument& document, int32_t type);

// ---- Named values

int32_t GetSelectedDataCount(CWpDocument& document);
// Nothing for an index outside the list; empty without a target object.
std::optional<std::string> GetObjectNameString(CWpDocument& document, int32_t index);
// The index of the name, which is added when it is new; -1 without a target object.
int32_t SetObjectNameString(CWpDocument& document, const std::string& name);
// Its value goes with it.
void DeleteObjectName(CWpDocument& document, const std::string& name);

std::optional<VxObjectValue> GetObjectValueData(CWpDocument& document, const std::string& name);
// False unless the name has been added.
bool SetObjectValueData(CWpDocument& document, const std::string& name, const VxObjectValue& value);

std::optional<VxObjectValue> GetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id,
                                               const std::string& name);
// Adds the name when it is new. False when there is no such object.
bool SetObjectDataOfId(CWpDocument& document, int32_t page, int32_t id, const std::string& name,
                       const VxObjectValue& value);

}  // namespace kx
