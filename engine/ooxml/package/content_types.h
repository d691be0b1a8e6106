// The content types of a package's parts: "[Content_Types].xml" gives a type to single parts and to all files
// with an extension. Names and extensions are compared without regard to case.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/xml/element_handler.h"

namespace kx {

struct ContentTypeDefault {
    std::string extension;
    std::string contentType;
    friend bool operator==(const ContentTypeDefault&, const ContentTypeDefault&) = default;
};

struct ContentTypeOverride {
    std::string partUri;
    std::string contentType;
    friend bool operator==(const ContentTypeOverride&, const ContentTypeOverride&) = default;
};

// Reads the part, as its handler, and writes it.
class OpcContentTypes : public ElementHandler {
public:
    // Empty when the part has none; in lower case when it comes from the default for the extension.
    std::string getContentType(std::string_view partName) const;

    const std::vector<ContentTypeDefault>& defaults() const { return m_defaults; }
    const std::vector<ContentTypeOverride>& overrides() const { return m_overrides; }
    const ContentTypeDefault* findDefault(std::string_view extension) const;
    const ContentTypeOverride* findOverride(std::string_view partName) const;
    void addDefault(std::string_view extension, std::string_view contentType);
    // Replaces an earlier override of the part.
    void addOverride(std::string_view partName, std::string_view contentType);

    // The order does not matter.
    friend bool operator==(const OpcContentTypes& a, const OpcContentTypes& b);

    void startElement(ElementEvent& event) override;
    void write(CStream& part) const;

private:
    std::vector<ContentTypeDefault> m_defaults;
    std::vector<ContentTypeOverride> m_overrides;
};

}  // namespace kx
