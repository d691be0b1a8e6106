// What a save takes over from the file that was opened, besides its page.
#pragma once

#include <string>
#include <vector>

namespace kx::html {

struct MessageRest {
    std::string headers;                   // of the sender, the subject and the like: whole lines
    std::vector<std::string> attachments;  // with their headers
};

// The reader of a message has it.
class MessageRestHolder {
public:
    virtual ~MessageRestHolder() = default;
    virtual const MessageRest& messageRest() const = 0;
};

}  // namespace kx::html
