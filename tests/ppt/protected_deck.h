// Presentations as they are when they were saved with a password ([MS-OFFCRYPTO] 2.3.5).
#pragma once

#include "engine/common/stream/text_bytes.h"
#include "engine/office/crypto/hashes.h"
#include "engine/office/crypto/rc4.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ppt/read/persist_directory.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/support/independent.h"

namespace kx::ppt::deck {

// Each record has a key of its own, by its id.
inline Streams Protected(Streams streams, std::u16string_view password, const std::string& title = "",
                         int keyBits = 128) {
    // The id must be one that the deck does not use itself.
    constexpr uint32_t kSessionId = 999, kSession = 0x2F14;
    const Bytes salt(16, 's'), verifier(16, 'v');
    Sha1 hash;
    hash.update(AsBytes(salt));
    hash.updateText(password);
    const Sha1::Digest digest = hash.get();
    // The key is the SHA-1 of the password digest and the id. RC4 starts anew with each call, so
    // what shares a key stream must be passed in one piece.
    const auto enciphered = [&](uint32_t id, Bytes bytes) {
        hash.update(digest);
        hash.updateNumber(id);
        Sha1::Digest key = hash.get();
        // A 40-bit key has 5 bytes and is filled with zeros to 16, while 56 bits are just 7 bytes.
        if (keyBits == 40) std::fill(key.begin() + 5, key.end(), uint8_t{0});
        Rc4(std::span(key).first(keyBits == 40 ? 16 : keyBits / 8))
            .apply({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
        return bytes;
    };
    Bytes& document = streams.document;
    const PersistDirectory directory(streams.file());
    for (const auto& [id, offset] : directory.offsets()) {
        const size_t size = 8 + directory.read(id).length;
        // RC4 keeps the length, so the record and its header of 8 bytes are replaced in place and
        // the offsets stay true.
        document.replace(offset, size, enciphered(id, document.substr(offset, size)));
    }
    // The verifier, 16 bytes, and its hash, 20, are enciphered as one stream and cut apart
    // afterwards.
    const Bytes check = enciphered(0, verifier + Bytes(AsText(Sha1::of(AsBytes(verifier)))));
    const Bytes header = U32({4, 0, 0x6801, 0x8004, keyBits, 1, 0, 0});
    // What follows stays plain, since a reader needs it to get the keys.
    const auto sessionAt = std::ssize(document);
    document += Atom(kSession, U16({4, 2}) + U32({4, std::ssize(header)}) + header + U32({16}) + salt +
                                   check.substr(0, 16) + U32({20}) + check.substr(16));
    const auto directoryAt = std::ssize(document);
    // One entry, counted in the upper 12 bits, with the id below.
    document += Atom(RT_PersistDirectoryAtom, U32({1 << 20 | kSessionId, sessionAt}));
    // Makes this save the newest and links it to the one before.
    const uint32_t before = std::exchange(streams.currentEdit, document.size());
    document += Atom(RT_UserEditAtom, U32({0, 0, before, directoryAt, 1, 1000, 1, kSessionId}));
    streams.token = 0xF3D1C4DF;

    if (title.empty()) return streams;
    constexpr std::u16string_view kName = u"\5SummaryInformation";
    CompoundFileWriter plain;
    AddSummaryStreams({.core = {{"dc:title", title}}}, plain);
    const auto bytes = std::make_shared<CMemStream>();
    plain.write(*bytes);
    const Bytes summary = TextOf(CompoundFile(bytes).openStream(kName)->readRest());
    const Bytes list =
        U32({1, 8, std::ssize(summary)}) + U16({1, std::ssize(kName)}) + U32({0}) + Wide(kName) + U16({0});
    // The first number is where the list begins: after this head of 8 bytes and the summary. Head
    // and list have the key of id 0, the summary that of 1.
    streams.encryptedSummary = enciphered(0, U32({8 + std::ssize(summary), std::ssize(list)})) +
                               enciphered(1, summary) + enciphered(0, list);
    return streams;
}

}  // namespace kx::ppt::deck
