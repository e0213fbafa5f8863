// Downloads pictures one at a time, and keeps them as PNG files in the cache folder. Only https or loopback will do:
// what is shown in the game is nobody else's to choose.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/graphics/art.h"
#include "engine/scene/component.h"

using LoadedTexture = std::shared_ptr<const Bitmap>;
/// A callback may come after its caller is destroyed: capture a Ref, not `this`.
using onLoadImageTexture = std::function<void(LoadedTexture)>;
using onLoadSprite = std::function<void(std::shared_ptr<Art>)>;

/// Decides the extension of a cache file whose address has none.
enum class DataKind { Text, Image, Other };

struct Object4Imageloadder {
    std::string url;
    onLoadImageTexture cbTT;
};

/// Widths and heights are what the caller will show; a picture keeps its own size.
class ImageLoader : public Component {
  public:
    inline static Ref<ImageLoader> Instance;

    /// From the cache, or else the web. A failed download never calls back. An unreadable cache file calls back with
    /// nullptr and is deleted, so that the next request downloads it again.
    static void loadImageTexture(const std::string& url, int w, int h, onLoadImageTexture callback = {});
    /// Calls back with nullptr when the cache has no readable file of this name.
    static void loadTexttureFromCache(const std::string& name, int w, int h, onLoadImageTexture callback);
    /// A user's profile picture, from the service at `profile_picture_address`.
    static void loadImageFB(const std::string& userId, onLoadSprite callback, int w, int h);

    /// The name of an address's file in the cache folder; never a path, and never too long for a file.
    static std::string url2nameData(std::string_view url, DataKind kind);
    /// Never for an address that is refused.
    static bool IsCached(std::string_view url);
    static std::shared_ptr<Art> CreateSprite(const LoadedTexture& texture);

    // Pictures kept by name in the player's folder. A missing one never calls back.

    static void SaveTexture(const Bitmap& texture, const std::string& name);
    static void LoadSprite(const std::string& name, int w, int h, const onLoadSprite& callback);
    /// In a later frame. Without a name, `path` is downloaded if it is a web address.
    Task LoadSprite(std::string path, std::string name, int w, int h, onLoadSprite callback);

    void Awake() override;

  private:
    Task LoadWaiting();
    Task Download(Object4Imageloadder request);
    Task ReadCache(std::string name, onLoadImageTexture callback);

    bool isloading = false;
    std::deque<Object4Imageloadder> listLoad;
};
