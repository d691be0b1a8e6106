// Finds the password of a protected document, in the same way for every format.
//
//     Rc4Codec decryptor(512, verifier);           // what the file says about its protection
//     GetDecryptionContext().unlock(decryptor);    // throws when no password fits
//
// Readers of DOCX, XLSX and PPTX files need not know: OpenOfficePackage (package_decryptor.h) does this for
// them. Those of XLS files have a WorkbookDecryptor (workbook_decryptor.h), and those of DOC files the
// Rc4Codec (office_codecs.h).
#pragma once

#include <string>
#include <string_view>

#include "engine/api/state/message_queue.h"
#include "engine/common/errors.h"

namespace kx {

// The document is protected by a method that the engine does not support. No password will open it.
class UnknownProtection : public UnsupportedFile {
public:
    UnknownProtection() : UnsupportedFile("protected by an unknown method") {}
};

// What deciphers the documents of one format.
class Decryptor {
public:
    virtual ~Decryptor();
    // False for a wrong password. The right one is used from then on.
    virtual bool setPassword(std::u16string_view password) = 0;
};

class DecryptionContext {
public:
    // The user's password, in UTF-8; empty when there is none.
    void setPassword(std::string_view password);
    bool hasPassword() const { return !m_password.empty(); }

    // The user's password, which a save must keep; none when the default one fits. Throws EngineError:
    // kErrorWrongPassword, or kErrorPasswordNeeded when the user gave none.
    std::u16string unlock(Decryptor& decryptor) const;

    // The request that opens the document. `notify` reports to the channel that sent it.
    void setResultRecord(const EngineMessage& request) { m_request = request; }
    // Reports to the app that the presentation being opened is encrypted. Does nothing without a request.
    void notify() const;

private:
    std::u16string m_password;
    EngineMessage m_request{};
};

// The context of the open document, created on first use and destroyed when the document is closed.
DecryptionContext& GetDecryptionContext();

// Sets the password that is tried first, and returns the previous one. Office programs encrypt some documents
// with a fixed, publicly known password; these must open without asking the user.
std::u16string SetDefaultOfficePassword(std::u16string password);

}  // namespace kx
