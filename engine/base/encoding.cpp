/*
 * Turns bytes into hex digests, Base64 and percent-encoded text through OpenSSL and libcurl.
 * One-shot digests and the incremental one end in the same hex writer, so equal bytes give equal
 * text either way. The incremental one keeps its state in a context made by its constructor, and
 * is fed before it is finished.
 */
#include "engine/base/encoding.h"

#include <curl/curl.h>
#include <openssl/evp.h>

namespace {
std::string Hex(const unsigned char* bytes, unsigned count) {
    std::string text;
    for (unsigned i = 0; i < count; ++i) {
        // The high half comes first: 0x4F gives "4f".
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

std::string DigestHex(const EVP_MD* kind, std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, kind, nullptr);
    return Hex(digest, size);
}

using CurlText = std::unique_ptr<char, decltype(&curl_free)>;
}  // namespace

Sha256::Sha256() : context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    EVP_DigestInit_ex(static_cast<EVP_MD_CTX*>(context.get()), EVP_sha256(), nullptr);
}

void Sha256::Add(std::string_view bytes) {
    EVP_DigestUpdate(static_cast<EVP_MD_CTX*>(context.get()), bytes.data(), bytes.size());
}

std::string Sha256::Finish() {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_DigestFinal_ex(static_cast<EVP_MD_CTX*>(context.get()), digest, &size);
    return Hex(digest, size);
}

std::string Sha256Hex(std::string_view bytes) { return DigestHex(EVP_sha256(), bytes); }
std::string Md5Hex(std::string_view bytes) { return DigestHex(EVP_md5(), bytes); }

std::string Base64(std::string_view bytes) {
    // Four characters for each started group of three bytes, plus one for the terminator that
    // EVP_EncodeBlock writes. For 4 bytes that is 9, and the returned length, 8, cuts the
    // terminator off again.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size())));
    return text;
}

std::string UrlEscape(std::string_view text) {
    if (text.empty()) return {};  // libcurl takes a length of 0 to mean "up to the terminator"
    const CurlText escaped(curl_easy_escape(nullptr, text.data(), int(text.size())), curl_free);
    return escaped ? escaped.get() : "";
}

std::string UrlUnescape(std::string_view text) {
    if (text.empty()) return {};
    int size = 0;
    const CurlText plain(curl_easy_unescape(nullptr, text.data(), int(text.size()), &size), curl_free);
    // The explicit size keeps decoded zero bytes, as from "%00", which would otherwise end the
    // string.
    return plain ? std::string(plain.get(), size) : "";
}
