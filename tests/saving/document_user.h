// Someone who edits a document at random, for the tests of what a save keeps.
#pragma once

#include <cstdint>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "engine/xwp/model/location.h"

namespace kx {

class CWpDocument;
struct CCharAttr;

class DocumentUser {
public:
    DocumentUser(CWpDocument& document, uint32_t seed) : m_document(document), m_random(seed) {}
    virtual ~DocumentUser() = default;

    // One edit among those that `only` names, separated by commas; all for an empty one. Answers what it was.
    std::string edit(const std::string& only);
    static constexpr const char* kNoEdit = "nothing";
    std::vector<std::string> commandNames();

protected:
    struct Command {
        const char* name;
        std::function<bool()> run;  // false when there was nothing to do
    };
    // Those for text documents.
    virtual std::vector<Command> commands();
    // The first lines of the texts among which the caret may go; the first text is the most likely one.
    virtual std::vector<CLine*> texts() = 0;

    int32_t below(size_t limit) { return static_cast<int32_t>(m_random() % limit); }
    std::u16string word();
    CLocation pickPlace();
    bool goTo(const CLocation& place);
    bool select(int32_t most);
    // At a place, and with that many characters selected at most.
    std::function<bool()> on(std::function<bool()> command);
    std::function<bool()> over(int32_t most, std::function<bool()> command);
    // In any cell.
    std::function<bool()> onCell(std::function<bool()> command);

    CWpDocument& m_document;
    std::mt19937 m_random;
    std::string m_where;

private:
    bool pickFrame();
    bool change(uint32_t mask, const std::function<void(CCharAttr&)>& set);
};

}  // namespace kx
