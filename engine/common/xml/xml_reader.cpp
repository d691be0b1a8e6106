/*
 * Runs expat over a repaired stream and turns its callbacks into events for handlers. Running
 * feeds pieces until the end, a failure or a suspension; meanwhile the callbacks collect text,
 * keep a stack of the open elements' bindings and call the handlers. An exception from a handler
 * is stored, the parser is stopped, and the exception is thrown again once expat has returned.
 * Recordings of markup live in a global map by reader, and each tag is added to them beside the
 * events, whether or not a handler gets it.
 */
#include "engine/common/xml/xml_reader.h"

#include <expat.h>

#include <algorithm>
#include <map>
#include <new>
#include <optional>
#include <span>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/task/task.h"
#include "engine/common/text/code_page.h"
#include "engine/common/xml/kept_markup.h"
#include "engine/common/xml/repaired_xml.h"
#include "engine/common/xml/xml_encoding.h"
#include "engine/common/xml/xml_markup.h"

namespace kx {

namespace {

constexpr size_t kBufferSize = 16384;
constexpr size_t kDeepestNesting = 1000;
// The greatest length of a text, or of a tag with its attributes.
constexpr size_t kLongestToken = 256 << 20;
// Expat stores all names that have occurred, and the longest token.
constexpr XML_Memory_Handling_Suite kCountedMemory = {CountedMalloc, CountedRealloc, CountedFree};

// The elements of one parser whose markup is being recorded (kept_markup.h), the outermost first.
class KeptElements {
public:
    // The new element has depth 0 until its start tag arrives, which happens in the same start
    // event, after the handler returns.
    void add() { m_open.push_back({}); }
    void addStartTag(const ElementEvent& event, std::string_view textBefore, size_t contentDepth) {
        // While the outermost element still waits for its tag, the text before it lies outside the
        // recording. Later text is escaped like an attribute value, so tabs and line feeds become
        // "&#9;" and "&#10;".
        if (m_open.front().depth > 0) AppendXmlAttributeValue(m_markup, textBefore);
        for (Element& element : m_open)
            if (element.depth == 0) element = {m_markup.size(), contentDepth};
        m_markup.append("<").append(event.name);
        for (const XmlAttribute attribute : event.attributes) {
            m_markup.append(" ").append(attribute.name).append("=\"");
            AppendXmlAttributeValue(m_markup, attribute.value);
            m_markup += '"';
        }
        m_markup += '>';
    }
    void addEndTag(std::string_view name, std::string_view textBefore, size_t contentDepth) {
        AppendXmlAttributeValue(m_markup, textBefore);
        m_markup.append("</").append(name).append(">");
        m_endedDepth = contentDepth;
    }
    // The element that has just ended. Empty for one that is not being recorded.
    std::string endedElement() const {
        const Element& last = m_open.back();
        // The markup ends with the end tag just added, so everything from the start of the
        // innermost element belongs to it.
        return last.depth == m_endedDepth ? m_markup.substr(last.start) : std::string();
    }
    // Returns whether any others are open.
    bool closeEnded() {
        // Removes each element of that depth, as one start event may have added several.
        std::erase_if(m_open, [this](const Element& element) { return element.depth == m_endedDepth; });
        return !m_open.empty();
    }

private:
    struct Element {
        size_t start = 0;
        size_t depth = 0;  // of its content; 0 until its start tag is recorded
    };

    std::string m_markup;  // of the outermost one, as far as it has been parsed
    std::vector<Element> m_open;
    size_t m_endedDepth = 0;
};

// Only for readers that record an element.
std::map<const SaxReaderContext*, KeptElements> g_kept;

// Null means that this reader records nothing, which is the usual case.
KeptElements* FindKept(const SaxReaderContext& reader) {
    const auto found = g_kept.find(&reader);
    return found == g_kept.end() ? nullptr : &found->second;
}

}  // namespace

void KeepMarkup(const SaxReaderContext& reader) { g_kept[&reader].add(); }

std::string TakeMarkup(const SaxReaderContext& reader) {
    const KeptElements* kept = FindKept(reader);
    return kept ? kept->endedElement() : std::string();
}

ElementHandler::~ElementHandler() = default;
void ElementHandler::endElement(ElementEvent&) {}

std::string_view XmlLocalName(std::string_view name) {
    size_t colon = name.rfind(':');
    // A colon at the very start separates no prefix, so ":p" stays whole.
    return colon == std::string_view::npos || colon == 0 ? name : name.substr(colon + 1);
}

// Damaged XML gives false, and so does a handler that suspends, because this reader is gone after
// the call. Exceptions of handlers pass through.
bool SaxParseStream(CStream& input, ElementBinding root, const std::string& partName) {
    SaxReaderContext reader(Borrowed(input), root, partName);
    return reader.run() == SaxReaderContext::State::ended;
}

// What expat calls. Nothing may be thrown through its frames.
struct SaxReaderContext::Callbacks {
    template <typename Call>
    static void guard(void* context, Call call) {
        auto& reader = *static_cast<SaxReaderContext*>(context);
        // A callback shows that expat has got through a token, so the next piece can have the
        // basic size again.
        reader.m_tokenLength = 0;
        try {
            call(reader);
        } catch (...) {
            reader.stop(std::current_exception());
        }
    }
    static void saxOnStartElement(void* context, const char* name, const char** attributes) {
        guard(context, [&](SaxReaderContext& reader) { reader.startElement(name, attributes); });
    }
    static void saxOnEndElement(void* context, const char* name) {
        guard(context, [&](SaxReaderContext& reader) { reader.endElement(name); });
    }
    // Fills expat's table from byte to character. The low half is ASCII; a byte that does not
    // convert to exactly one UTF-16 unit gets -1, which expat takes as malformed.
    static int readEncoding(void*, const char* name, XML_Encoding* encoding) {
        const int codePage = SingleByteCodePage(name);
        if (codePage == 0) return XML_STATUS_ERROR;
        for (int byte = 0; byte < 256; ++byte) {
            const char text = static_cast<char>(byte);
            const std::u16string unit =
                byte < 0x80 ? std::u16string(1, text) : MultiByteToWide(codePage, {&text, 1});
            encoding->map[byte] = unit.size() == 1 ? unit[0] : -1;
        }
        encoding->data = nullptr;
        // Only sequences of several bytes would need a conversion function.
        encoding->convert = nullptr;
        encoding->release = nullptr;
        return XML_STATUS_OK;
    }
    static void saxOnCharacters(void* context, const char* text, int length) {
        guard(context, [&](SaxReaderContext& reader) { reader.addText(text, static_cast<size_t>(length)); });
    }
};

SaxReaderContext::SaxReaderContext(std::shared_ptr<CStream> input, ElementBinding root, std::string partName)
    : m_input(std::make_shared<RepairedXml>(std::move(input))),
      m_partName(std::move(partName)),
      m_parser(XML_ParserCreate_MM(nullptr, &kCountedMemory, nullptr)) {
    if (!m_parser) throw EngineError(kErrorOutOfMemory, "no room for an XML parser");
    // Entry 0 holds the root binding until the document element takes its place.
    m_open.push_back({root});
    XML_SetUserData(m_parser, this);
    XML_SetElementHandler(m_parser, Callbacks::saxOnStartElement, Callbacks::saxOnEndElement);
    XML_SetCharacterDataHandler(m_parser, Callbacks::saxOnCharacters);
    XML_SetUnknownEncodingHandler(m_parser, Callbacks::readEncoding, nullptr);
}

SaxReaderContext::~SaxReaderContext() {
    // A reader may be destroyed in the middle of a recorded element. A later one at the same
    // address would otherwise inherit the recording.
    g_kept.erase(this);
    XML_ParserFree(m_parser);
}

SaxReaderContext::State SaxReaderContext::run() {
    // A finished or failed reader gives the same answer again without touching the parser.
    if (m_state != State::suspended) return m_state;
    XML_ParsingStatus progress;
    XML_GetParsingStatus(m_parser, &progress);
    // Only a suspended parser may be resumed. It first works off what is left in its buffer and
    // may suspend, finish or fail in doing so, hence the second look at the status.
    bool good = progress.parsing != XML_SUSPENDED || XML_ResumeParser(m_parser) != XML_STATUS_ERROR;
    XML_GetParsingStatus(m_parser, &progress);
    while (good && progress.parsing != XML_SUSPENDED && progress.parsing != XML_FINISHED) {
        YieldToNextTask();
        good = feed();
        XML_GetParsingStatus(m_parser, &progress);
    }
    if (!good)
        m_state = State::failed;
    else if (progress.parsing == XML_FINISHED)
        m_state = State::ended;
    // The state is set before this, so a further call returns `failed`; the exchange makes sure
    // that the exception is thrown once.
    if (m_thrown) std::rethrow_exception(std::exchange(m_thrown, nullptr));
    // Lack of memory says nothing about the file, so it is not reported as a failed parse.
    if (!good && XML_GetErrorCode(m_parser) == XML_ERROR_NO_MEMORY) throw std::bad_alloc();
    return m_state;
}

bool SaxReaderContext::feed() {
    // Expat scans an unfinished token from its start again at each call. Growing pieces keep the cost of a
    // long token linear.
    size_t size = std::max(kBufferSize, m_tokenLength);
    // Without a callback in between, the pieces have 16384, 16384, 32768 and 65536 bytes: each
    // after the first is as long as all before it. The limit also keeps the size within an int.
    void* buffer = m_tokenLength <= kLongestToken ? XML_GetBuffer(m_parser, static_cast<int>(size)) : nullptr;
    if (!buffer) return false;
    try {
        size = m_input->read(buffer, size);
    } catch (const DamagedData&) {
        return false;
    }
    m_tokenLength += size;
    // An empty read marks the last piece, at which expat checks that the document is complete.
    return XML_ParseBuffer(m_parser, static_cast<int>(size), size == 0) != XML_STATUS_ERROR;
}

// Expat can still make a callback after this, such as the end of an empty element.
void SaxReaderContext::suspend() { XML_StopParser(m_parser, XML_TRUE); }

size_t SaxReaderContext::tagStart() const { return static_cast<size_t>(XML_GetCurrentByteIndex(m_parser)); }

size_t SaxReaderContext::tagEnd() const {
    return tagStart() + static_cast<size_t>(XML_GetCurrentByteCount(m_parser));
}

void SaxReaderContext::stop(std::exception_ptr reason) {
    m_thrown = reason;
    // Expat may go on with a few callbacks after it is told to stop; without handlers they reach
    // no one.
    XML_SetElementHandler(m_parser, nullptr, nullptr);
    XML_SetCharacterDataHandler(m_parser, nullptr);
    XML_StopParser(m_parser, XML_FALSE);
}

void SaxReaderContext::startElement(const char* name, const char** attributes) {
    // A thousand open elements are allowed; the start of one more ends the parse.
    if (m_depth == kDeepestNesting) return stop();
    const Entry& parent = m_open[m_depth == 0 ? 0 : m_depth - 1];
    // The last value passes `skip` down, so everything below a skipped element stays silent at any
    // depth.
    ElementEvent event{parent, name, XmlAttributes(attributes), m_text, m_partName, *this, parent.skip};
    if (!parent.skip && parent.target) parent.target->startElement(event);
    // This comes after the handler, which may have called KeepMarkup just now. Skipped elements
    // are recorded, too. The depth is that of the content: 1 for the document element, the same
    // that endElement passes before it counts down.
    if (KeptElements* kept = FindKept(*this)) kept->addStartTag(event, m_text, m_depth + 1);
    // Entries are reused, so the stack grows only at a new greatest depth. Growing may move it,
    // after which `parent` must not be used.
    if (m_depth == m_open.size()) m_open.emplace_back();
    m_open[m_depth++] = {event, event.skip, event.wantEnd};
    // Text belongs to the next tag alone: in "<a>x<b/>y</a>", "x" comes with the start of b and
    // "y" with the end of a.
    m_text.clear();
}

void SaxReaderContext::addText(const char* text, size_t length) {
    // Written as a subtraction so that the sum cannot overflow; m_text never exceeds the limit.
    if (length > kLongestToken - m_text.size()) return stop();
    m_text.append(text, length);
}

void SaxReaderContext::endElement(const char* name) {
    KeptElements* kept = FindKept(*this);
    // The end tag has to be in before the handler runs, since that is when TakeMarkup asks for the
    // whole element.
    if (kept) kept->addEndTag(name, m_text, m_depth);
    --m_depth;
    const Entry element = m_open[m_depth];
    ElementHandler* receiver = m_open[m_depth == 0 ? 0 : m_depth - 1].target;
    if ((!m_text.empty() || element.wantEnd) && !element.skip && receiver) {
        ElementEvent event{element, name, XmlAttributes(), m_text, m_partName, *this};
        receiver->endElement(event);
    }
    // Closing waits until the handler has taken the markup. When the outermost element is closed,
    // the recording and its text are dropped.
    if (kept && !kept->closeEnded()) g_kept.erase(this);
    m_text.clear();
}

}  // namespace kx
