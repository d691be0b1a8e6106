// Parses XML from a stream, and passes the elements to handlers (element_handler.h).
#pragma once

#include <exception>
#include <memory>
#include <string>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/xml/element_handler.h"

struct XML_ParserStruct;

namespace kx {

// Parses a whole stream. Returns false if the XML is damaged; the handlers have got everything before the
// damage.
bool SaxParseStream(CStream& input, ElementBinding root, const std::string& partName = {});

// A parser that handlers can suspend, to read a large part in several steps.
class SaxReaderContext {
public:
    enum class State { suspended, ended, failed };

    SaxReaderContext(std::shared_ptr<CStream> input, ElementBinding root, std::string partName = {});
    ~SaxReaderContext();
    SaxReaderContext(const SaxReaderContext&) = delete;
    SaxReaderContext& operator=(const SaxReaderContext&) = delete;

    // Starts or continues parsing, until the end or until a handler suspends it.
    State run();
    // Called by handlers to make run() return after the current event.
    void suspend();
    State state() const { return m_state; }
    // For handlers: where the current tag is among the bytes of the stream. An empty element has its start
    // and its end in one tag.
    size_t tagStart() const;
    size_t tagEnd() const;

private:
    struct Callbacks;
    // The settings of an open element for its children and its end event, made by its start handler.
    struct Entry : ElementBinding {
        bool skip = false;
        bool wantEnd = false;
    };

    void startElement(const char* name, const char** attributes);
    void endElement(const char* name);
    void addText(const char* text, size_t length);
    bool feed();
    void stop(std::exception_ptr reason = nullptr);

    std::shared_ptr<CStream> m_input;
    std::string m_partName;
    XML_ParserStruct* m_parser;
    // The first entry is the binding passed by the caller.
    std::vector<Entry> m_open;
    size_t m_depth = 0;
    std::string m_text;
    size_t m_tokenLength = 0;  // bytes parsed since the last event
    State m_state = State::suspended;
    std::exception_ptr m_thrown;  // by a handler
};

}  // namespace kx
