/*
 * Reads a saved presentation back and notes each rule that its records break. The constructor
 * parses the main stream into a tree, resolves persist ids through the directory, counts the
 * pictures, reads the lists of pages and only then checks the pages, since these refer to all of
 * the former. A broken rule adds a line to the faults and the walk goes on, while a reference that
 * leads nowhere throws and ends it. Nodes are views into the stream and are pointed to from the
 * maps, so neither the stream nor the tree may change after parsing.
 */
#include "tests/ppt/strict_walker.h"

#include <map>
#include <set>

#include "engine/office/storage/compound_file.h"
#include "engine/ppt/read/ppt_records.h"
#include "engine/ppt/read/text_styles.h"
#include "tests/support/independent.h"

namespace kx::ppt {

namespace {

constexpr size_t kHeaderSize = 8;

uint32_t Word(std::string_view bytes, size_t at) { return ByteReader(BytesOf(bytes)).partAt(at, 4).u32(); }

// The body is the record without its header; children stay empty unless the record is a container.
struct Node {
    std::string_view whole, body;
    uint16_t type = 0, instance = 0;
    std::vector<Node> children;

    // At any depth.
    std::vector<const Node*> all(uint16_t wanted) const {
        std::vector<const Node*> found;
        for (const Node& child : children) {
            if (child.type == wanted) found.push_back(&child);
            for (const Node* deeper : child.all(wanted)) found.push_back(deeper);
        }
        return found;
    }
    // Throws if there is no such record. A parent comes before its descendants, so this is the
    // first in stream order.
    const Node& first(uint16_t wanted) const { return *all(wanted).at(0); }
};

class Walker {
public:
    explicit Walker(const CompoundFile& file);

    WalkedDeck deck;

private:
    struct Listed {
        const Node* page = nullptr;
        size_t texts = 0;
    };

    void check(bool holds, const std::string& what) { deck.faults += holds ? "" : what + '\n'; }
    std::vector<Node> parse(std::string_view bytes);
    void readDirectory(uint32_t editAt);
    void readList(const Node& list);
    void checkPage(uint32_t id, const Listed& listed);
    void checkTexts(const Node& container);
    void checkPictures(std::string_view stream);

    std::string m_stream;
    std::vector<Node> m_top;
    std::map<uint32_t, const Node*> m_objects;
    const Node* m_document = nullptr;
    std::map<uint32_t, Listed> m_lists[3];  // slides, masters and notes, by their ids
};

std::vector<Node> Walker::parse(std::string_view bytes) {
    std::vector<Node> nodes;
    // A record that claims more bytes than are left ends the loop, and its bytes remain for the
    // check below.
    while (bytes.size() >= kHeaderSize && Word(bytes, 4) <= bytes.size() - kHeaderSize) {
        const uint32_t head = Word(bytes, 0), length = Word(bytes, 4);
        // The type is in the upper 16 bits, the instance in the 12 below bit 16, and the lowest
        // four are 0xF for a container: 0x0FF0001F is a container of type 0x0FF0 and instance 1.
        Node& node = nodes.emplace_back(bytes.substr(0, kHeaderSize + length),
                                        bytes.substr(kHeaderSize, length), head >> 16, head >> 4 & 0xFFF);
        if ((head & 0xF) == 0xF) node.children = parse(node.body);
        bytes.remove_prefix(node.whole.size());
    }
    check(bytes.empty(), "records do not fill their container");
    return nodes;
}

void Walker::readDirectory(uint32_t editAt) {
    std::map<size_t, const Node*> starts;
    // Keyed by offset in the stream, so an offset that is not the start of a top-level record
    // throws in at().
    for (const Node& node : m_top) starts[node.whole.data() - m_stream.data()] = &node;
    const Node &edit = *starts.at(editAt), &directory = *starts.at(Word(edit.body, 12));
    check(edit.type == RT_UserEditAtom && Word(edit.body, 8) == 0, "not a single edit");
    check(directory.type == RT_PersistDirectoryAtom, "no directory");
    for (ByteReader entries(BytesOf(directory.body)); !entries.atEnd();) {
        // The upper 12 bits count the offsets that follow and the lower 20 are the first id:
        // 0x00300001 lists the ids 1, 2 and 3.
        const uint32_t word = entries.u32();
        for (uint32_t i = 0; i < word >> 20; ++i)
            check(m_objects.emplace((word & 0xFFFFF) + i, starts.at(entries.u32())).second,
                  "a persist id twice");
    }
    // The two are the edit and the directory themselves.
    check(m_objects.size() + 2 == m_top.size(), "records that the directory does not list");
    check(Word(edit.body, 20) >= m_objects.rbegin()->first, "persist ids beyond their seed");
    m_document = m_objects.at(Word(edit.body, 16));
    check(m_document->children.back().type == RT_EndDocumentAtom, "a document without its end");
}

void Walker::readList(const Node& list) {
    Listed* listed = nullptr;
    for (const Node& node : list.children) {
        if (node.type == RT_TextHeaderAtom && listed) ++listed->texts;
        if (node.type != RT_SlidePersistAtom) continue;
        const Node* page = m_objects.at(Word(node.body, 0));
        // The persist id finds the record, but the list is keyed by the slide id, by which pages
        // refer to each other. Map entries do not move, so the pointer to this one stays valid
        // while its text headers are counted.
        const auto [entry, isNew] = m_lists[list.instance % 3].emplace(Word(node.body, 12), page);
        listed = &entry->second;
        check(isNew, "a slide id twice");
        check(page->type == (list.instance == 2 ? RT_Notes : RT_Slide) || list.instance == 1,
              "a page in the wrong list");
        if (list.instance < 2) (list.instance == 0 ? deck.slides : deck.masters).emplace_back(page->whole);
    }
    checkTexts(list);
}

// Runs of either kind cover the text and one more character.
void Walker::checkTexts(const Node& container) {
    size_t length = 0;
    for (const Node& node : container.children) {
        // A header without characters after it stands for an empty text, whose runs cover one
        // character.
        if (node.type == RT_TextHeaderAtom) length = 0;
        if (node.type == RT_TextCharsAtom) length = node.body.size() / 2;
        if (node.type == RT_TextBytesAtom) length = node.body.size();
        if (node.type != RT_StyleTextPropAtom) continue;
        ByteReader runs(BytesOf(node.body));
        size_t paragraphs = 0, characters = 0;
        // Paragraph runs come first in the same bytes, so they must be read to their end before
        // the character runs. For five characters, runs of 3 and 3 stop at 6 and pass; 3 and 4
        // stop at 7 and fail.
        for (; paragraphs <= length; ParagraphException::read(runs)) paragraphs += runs.u32(), runs.u16();
        for (; characters <= length; CharacterException::read(runs)) characters += runs.u32();
        check(paragraphs == length + 1 && characters == paragraphs && runs.atEnd(),
              "runs do not cover their text");
    }
}

void Walker::checkPage(uint32_t id, const Listed& listed) {
    const Node& page = *listed.page;
    if (page.type == RT_Slide) {
        const std::string_view atom = page.first(RT_SlideAtom).body;
        check(m_lists[1].contains(Word(atom, 12)), "a slide without its master");
        // Zero means no notes; otherwise the notes must be listed and name this slide in return.
        if (const uint32_t notes = Word(atom, 16))
            check(Word(m_lists[2].at(notes).page->first(RT_NotesAtom).body, 0) == id,
                  "the notes of another slide");
    }
    std::set<uint32_t> shapes;
    for (const Node* shape : page.all(art::kFSP)) {
        check(shapes.insert(Word(shape->body, 0)).second, "a shape id twice");
        check(Word(shape->body, 0) <= Word(m_document->first(art::kFDGG).body, 0),
              "a shape id beyond the last");
    }
    // The index counts from zero among the texts listed behind this page: three texts allow 0 to
    // 2.
    for (const Node* reference : page.all(RT_OutlineTextRefAtom))
        check(Word(reference->body, 0) < listed.texts, "a text that is not in the outline");
    for (const Node* text : page.all(art::kClientTextbox)) checkTexts(*text);
    for (const Node* table : page.all(art::kFOPT)) {
        // Six bytes for each property, then the data of the complex ones, whose value is its
        // length: three properties, one with 10 bytes of data, need 18 + 10 = 28.
        size_t size = 6 * table->instance;
        for (size_t i = 0; i < table->instance; ++i) {
            const uint32_t property = Word(table->body, 6 * i) & 0xFFFF, value = Word(table->body, 6 * i + 2);
            if (property & 0x8000) size += value;
            // A picture id that is not complex counts from one, so it may equal the number of
            // pictures; zero passes too.
            if ((property & 0xC000) == 0x4000)
                check(value <= deck.pictures, "a picture that is not in the store");
        }
        check(size <= table->body.size(), "properties beyond their table");
    }
}

void Walker::checkPictures(std::string_view stream) {
    for (const Node* entry : m_document->all(art::kFBSE)) {
        ++deck.pictures;
        const uint32_t size = Word(entry->body, 20), at = Word(entry->body, 28);
        // Entries without size or references have no picture to compare, but still count, as ids
        // are positions in the store. The size includes the header: 108 for a record of length
        // 100.
        if (size != 0 && Word(entry->body, 24) != 0)
            check(Word(stream, at + 4) + kHeaderSize == size && at + size <= stream.size(),
                  "a picture of another size");
    }
}

Walker::Walker(const CompoundFile& file) {
    const auto streamOf = [&](std::u16string_view name) {
        const auto stream = file.openStream(name);
        return stream ? TextOf(stream->readRest()) : "";
    };
    m_stream = streamOf(u"PowerPoint Document");
    m_top = parse(m_stream);
    readDirectory(Word(streamOf(u"Current User"), 16));
    checkPictures(streamOf(u"Pictures"));
    bool listsSlides = false;
    for (const Node& child : m_document->children) {
        // Stays set once the slide list is met, so a settings list after it fails.
        listsSlides |= child.type == RT_SlideListWithText && child.instance == 0;
        check(child.type != RT_List || !listsSlides, "settings behind the slides");
        if (child.type == RT_SlideListWithText) readList(child);
    }
    for (const auto& list : m_lists) {
        for (const auto& [id, listed] : list) checkPage(id, listed);
    }
}

}  // namespace

// An exception leaves only its message as the fault, without the pages and faults gathered before
// it.
WalkedDeck WalkStrictly(const std::string& path) try {
    return Walker(CompoundFile(path)).deck;
} catch (const std::exception& error) {
    return {.faults = error.what()};
}

}  // namespace kx::ppt
