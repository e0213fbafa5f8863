// Digests and text encodings of bytes.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// SHA-256 of bytes that arrive in pieces.
class Sha256 {
  public:
    Sha256();
    void Add(std::string_view bytes);
    /// 64 lower-case hex digits. Nothing may be added afterwards.
    std::string Finish();

  private:
    std::shared_ptr<void> context;
};

/// Digests as lower-case hex digits. MD5 is for ids that a peer expects in that form, never for integrity.
std::string Sha256Hex(std::string_view bytes);
std::string Md5Hex(std::string_view bytes);

/// The standard alphabet, padded with "=", on one line.
std::string Base64(std::string_view bytes);

/// Percent-encodes every byte but letters, digits and "-._~": safe as a query value, form value or path segment.
std::string UrlEscape(std::string_view text);
/// Decodes every "%XX"; everything else, "+" included, stays.
std::string UrlUnescape(std::string_view text);
