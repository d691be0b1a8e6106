/*
 * Tries passwords on a Decryptor and keeps the user's password with the open document. unlock
 * tests the default password first and the user's only when that fails, so setPassword has to come
 * before unlock for a document that needs it. The context lives in the global document state.
 */
#include "engine/office/crypto/decryption_context.h"

#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

std::u16string& DefaultPassword() {
    // A local static is built on first use, so it is ready even when the initialiser of another
    // static asks for it.
    static std::u16string password = u"VelvetSweatshop";
    return password;
}

}  // namespace

std::u16string SetDefaultOfficePassword(std::u16string password) {
    return std::exchange(DefaultPassword(), std::move(password));
}

Decryptor::~Decryptor() = default;

void DecryptionContext::setPassword(std::string_view password) { m_password = Utf8ToUtf16(password); }

std::u16string DecryptionContext::unlock(Decryptor& decryptor) const {
    if (decryptor.setPassword(DefaultPassword())) return {};
    if (!hasPassword()) throw EngineError(kErrorPasswordNeeded, "protected by a password");
    if (!decryptor.setPassword(m_password)) throw EngineError(kErrorWrongPassword, "not the right password");
    return m_password;
}

void DecryptionContext::notify() const {
    constexpr uint16_t kEncryptedPresentation = 49;
    if (m_request.dispatcher) SendUnlessMuted(m_request, ResultCodeOf(kEncryptedPresentation));
}

DecryptionContext& GetDecryptionContext() {
    std::shared_ptr<DecryptionContext>& context = Globals().document.decryption;
    if (!context) context = std::make_shared<DecryptionContext>();
    return *context;
}

}  // namespace kx
