// Brings an XML part to the form that most programs write, while it is being read: in UTF-8, with the usual
// prefixes (common/xml/namespaces.h), and with the addresses of the transitional form. So all code that
// reads, keeps or changes a part may go by names such as "w:p" and "r:id".
//
// What has that form already comes through byte for byte. In one part, each prefix has one meaning. An "&" that
// is no reference becomes one, since a parser would end there.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/xml/xml_source.h"

namespace kx {

class UsualXml : public CStream {
public:
    explicit UsualXml(std::unique_ptr<CStream> part) : m_part(std::move(part)) {}

    // To be read from the start to the end.
    size_t read(void* buffer, size_t count) override;
    void seek(size_t position) override { readUpTo(position); }
    size_t tell() const override { return m_position; }
    // Of the part as it is in the package.
    size_t getSize() override { return m_part->getSize(); }

private:
    struct Binding {
        std::string prefix;  // in the part; empty for names without one
        std::string own;
    };

    void fill();
    void decode();
    void completeReference();
    size_t passUsual(size_t from);
    size_t convertNext(size_t from);
    void noteKnown(const std::vector<XmlSource::Attribute>& attributes);
    void convertTag(XmlSource tag);
    bool isUsual(XmlSource tag);
    std::string ownPrefix(std::string_view prefix, std::string_view address);
    std::string ownName(std::string_view name) const;
    std::string ownValue(std::string_view ownName, std::string_view value) const;

    std::unique_ptr<CStream> m_part;
    std::string m_text;   // that is still to be converted
    std::string m_ready;  // that is still to be read
    size_t m_taken = 0;   // of `m_ready`
    size_t m_position = 0;
    bool m_hasBegun = false;
    bool m_hasOwnReferences = false;  // a part may declare some
    bool m_hasEnded = false;

    std::map<std::string, std::string, std::less<>> m_meanings;  // of the prefixes that have been declared
    // Set while an element that declares something unusual is open.
    std::vector<Binding> m_bindings;  // the innermost last
    std::vector<size_t> m_open;       // for it and each element within it, the number of bindings outside
};

}  // namespace kx
