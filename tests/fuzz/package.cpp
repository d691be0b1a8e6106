// Any bytes as an office package: every part is unpacked, and parsed as XML with its links.
#include "engine/ooxml/package/package.h"

#include "engine/common/errors.h"

class Reader : public kx::ElementHandler {
    void startElement(kx::ElementEvent&) override {}
};

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        kx::OpcPackage package(std::make_shared<kx::CMemStream>(std::span(data, size)));
        for (const kx::ZipItem& item : package.itemRecords()) {
            Reader reader;
            package.parseItem(item.name, {&reader});
            package.relationshipsOf(item.name);
            package.openItem(item.name)->readRest();
        }
    } catch (const kx::EngineError&) {
    }
    return 0;
}
