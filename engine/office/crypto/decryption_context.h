// How protected documents get their password: the same way in every format.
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

// A document is protected in a way that the engine does not know. No password will open it.
class UnknownProtection : public UnsupportedFile {
public:
    UnknownProtection() : UnsupportedFile("protected by an unknown method") {}
};

// What deciphers the documents of one format.
class Decryptor {
public:
    virtual ~Decryptor();
    // Whether this is the right one; then it is used.
    virtual bool setPassword(std::u16string_view password) = 0;
};

class DecryptionContext {
public:
    // What the user typed, in UTF-8; empty when nothing.
    void setPassword(std::string_view password);
    bool hasPassword() const { return !m_password.empty(); }

    // The user's password, which a save must keep; none when the default one fits. Throws EngineError:
    // kErrorWrongPassword, or kErrorPasswordNeeded when the user gave none.
    std::u16string unlock(Decryptor& decryptor) const;

    // The request that opens the document, whose channel `notify` answers.
    void setResultRecord(const EngineMessage& request) { m_request = request; }
    // Tells the app that the presentation which it opens is encrypted. Nothing happens without a request.
    void notify() const;

private:
    std::u16string m_password;
    EngineMessage m_request{};
};

// That of the open document, made when it is first asked for. It goes when the document is closed.
DecryptionContext& GetDecryptionContext();

// Office programs protect with this one what has to be protected, but not from anybody: it is always tried
// first. Returns the one before.
std::u16string SetDefaultOfficePassword(std::u16string password);

}  // namespace kx
