#include "engine/common/text/link_address.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(LinkAddress, OfADocumentLeadsOutOfTheDevice) {
    for (const char* address :
         {"https://a.org/x?data:1", "HTTP://a.org", "mailto:me@a.org", "tel:+49 (30) 123", "sms:123",
          "ftp://a.org", "a.org", "a.org:8080/x", "localhost:80", "#place", "#a:b", ""})
        EXPECT_TRUE(LeadsOutside(address)) << address;
    for (const char* address :
         {"javascript:run()", " JavaScript:run()", "java\nscript:run()", "vbscript:x", "data:text/html,x",
          "intent://x#Intent;end", "android-app://x", "content://contacts/1", "file:///sdcard/a.txt",
          "view-source:file:///x", "jar:file:///x", "wtai://wp/mc;123", "market://details", "tel:*21*123#",
          "tel:%2A%2306%23", "C:\\a.txt"})
        EXPECT_FALSE(LeadsOutside(address)) << address;
}

}  // namespace
}  // namespace kx
