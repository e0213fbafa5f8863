/*
 * Web pictures wait in one queue, which a single coroutine empties: a cached address is read from
 * its file, and another is downloaded, decoded and saved under the name that url2nameData makes
 * from the address. That decoding and saving is done by a Background job, while the coroutine
 * looks once a frame whether it has ended. Reading a cache file by name uses the same job but
 * skips the queue. Pictures in the player's folder are read on the spot.
 */
#include "sdk/foundation/web/image_loader.h"

#include <algorithm>

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/text_case.h"
#include "engine/graphics/bitmap.h"
#include "engine/platform/http.h"
#include "engine/scene/description.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/background.h"
#include "sdk/foundation/web/down_load_util.h"
#include "sdk/foundation/web/file_handler.h"

COMPONENT(ImageLoader, Component)

namespace {
constexpr size_t longestName = 250;  // of 255 bytes, less the suffix that a file has while it is written

std::string CachePath(const std::string& name) { return DownLoadUtil::pathCache() + "/" + name; }
std::string SavedPath(const std::string& name) { return Files::Home() + "/" + name + ".png"; }

LoadedTexture Decode(std::string_view content) {
    auto bitmap = Bitmap::Decode(content);
    return bitmap ? std::make_shared<const Bitmap>(std::move(*bitmap)) : nullptr;
}

LoadedTexture ReadTexture(const std::string& path) { return Decode(Files::Read(path).value_or("")); }
}  // namespace

void ImageLoader::Awake() {
    if (!Instance) Instance = this;
}

std::string ImageLoader::url2nameData(std::string_view url, DataKind kind) {
    std::string_view extension = kind == DataKind::Image ? ".jpg" : kind == DataKind::Text ? ".txt" : ".dat";
    if (const size_t dot = url.rfind('.'); dot != url.npos) {
        const std::string_view ending = url.substr(dot);
        const bool fitsFileName = std::ranges::none_of(ending, [](unsigned char c) { return c == '/' || c < ' '; });
        if (ending.size() >= 3 && ending.size() <= 5 && fitsFileName) {
            extension = ending;
            url = url.substr(0, dot);
        }
    }
    std::string stem = Base64(url);
    // The slash is part of the Base64 alphabet and would split the name into folders.
    std::ranges::replace(stem, '/', '_');
    // Base64 makes four characters of three bytes, so 300 bytes become 400, which is too long. The
    // hash has 64 hex digits whatever the length.
    if (stem.size() + extension.size() > longestName) stem = Sha256Hex(url);
    return stem.append(extension);
}

bool ImageLoader::IsCached(std::string_view url) {
    return Http::IsPrivate(url) && FileHandler::isExist(DownLoadUtil::CacheFileOf(url, DataKind::Image));
}

std::shared_ptr<Art> ImageLoader::CreateSprite(const LoadedTexture& texture) {
    return texture ? Art::Make(*texture) : nullptr;
}

void ImageLoader::loadImageTexture(const std::string& url, int, int, onLoadImageTexture callback) {
    if (!Instance) return;
    Instance->listLoad.push_back({url, std::move(callback)});
    // While the loop runs, the new entry is enough. Starting it again would load two pictures at
    // once.
    if (!Instance->isloading) Instance->LoadWaiting();
}

void ImageLoader::loadTexttureFromCache(const std::string& name, int, int, onLoadImageTexture callback) {
    if (Instance && callback) Instance->ReadCache(name, std::move(callback));
}

void ImageLoader::loadImageFB(const std::string& userId, onLoadSprite callback, int w, int h) {
    const std::string& address = Services::profile_picture_address.Get();
    if (address.empty()) return;
    // User "42" at 100 by 80 gives "/42/picture?width=100&height=80" after the service's address.
    // The id is escaped so that it stays one part of the path.
    loadImageTexture(address + Format("/{0}/picture?width={1}&height={2}", UrlEscape(userId), w, h), w, h,
                     [callback](const LoadedTexture& texture) { callback(CreateSprite(texture)); });
}

Task ImageLoader::LoadWaiting() {
    isloading = true;
    while (!listLoad.empty()) {
        const Object4Imageloadder request = std::move(listLoad.front());
        listLoad.pop_front();
        // Asked only when the request's turn comes. The same address queued twice is thus
        // downloaded once, provided that the first download could be saved.
        if (!IsCached(request.url)) {
            co_await Download(request);
        } else if (request.cbTT) {
            // ReadCache calls its callback without a test, so an empty one must not get here. Such
            // a request only wanted the file to be cached, and it is.
            co_await ReadCache(url2nameData(request.url, DataKind::Image), request.cbTT);
        }
    }
    isloading = false;
}

Task ImageLoader::Download(Object4Imageloadder request) {
    const HttpTransfer transfer = Http::Send({.url = request.url, .isPrivate = true}, this);
    while (transfer.IsRunning()) co_await NextFrame();
    if (!transfer.Response().ok) {
        LogWarning("mysdk: ImageLoader err=" + transfer.Response().error);
        co_return;
    }
    const std::string path = DownLoadUtil::CacheFileOf(request.url, DataKind::Image);
    // The job gets its own copies of the path and the content. What it saves is PNG, even where
    // the name ends in ".jpg". A picture that could not be saved is still handed to the callback,
    // and the next request downloads it again.
    Background decoding([path, content = transfer.Response().body] {
        const LoadedTexture texture = Decode(content);
        if (!texture) {
            LogWarning("mysdk: ImageLoader err=The response is no picture");
        } else if (!texture->SavePng(path)) {
            LogWarning("mysdk: ImageLoader-saveTextturetocache err=The file could not be written");
        }
        return texture;
    });
    while (!decoding.IsDone()) co_await NextFrame();
    if (const LoadedTexture texture = decoding.Take(); texture && request.cbTT) request.cbTT(texture);
}

Task ImageLoader::ReadCache(std::string name, onLoadImageTexture callback) {
    const std::string path = CachePath(name);
    // A name with a slash could lead out of the cache folder, so it counts as missing: it is
    // neither read nor deleted.
    const bool isThere = name.find('/') == name.npos && FileHandler::isExist(path);
    Background reading([=] { return isThere ? ReadTexture(path) : nullptr; });
    // At least one frame passes even if the reading is done at once, so the callback does not run
    // inside the call that asked for it.
    do co_await NextFrame();
    while (!reading.IsDone());
    const LoadedTexture texture = reading.Take();
    if (isThere && !texture) FileHandler::Delete(path);
    callback(texture);
}

void ImageLoader::SaveTexture(const Bitmap& texture, const std::string& name) {
    if (!texture.SavePng(SavedPath(name)))
        LogWarning("mysdk: ImageLoader-SaveTexture err=The file could not be written");
}

void ImageLoader::LoadSprite(const std::string& name, int, int, const onLoadSprite& callback) {
    if (name.empty()) return;
    // Reads and decodes before it returns, and the callback runs inside the call.
    if (const LoadedTexture texture = ReadTexture(SavedPath(name))) callback(CreateSprite(texture));
}

Task ImageLoader::LoadSprite(std::string path, std::string name, int w, int h, onLoadSprite callback) {
    co_await NextFrame();
    if (!name.empty()) co_return LoadSprite(name, w, h, callback);
    // The lower-case copy serves the tests alone. The address is downloaded as it was given, since
    // upper and lower case can differ in a path.
    const std::string lowerCase = LowerCase(path, "en");
    const auto has = [&](const char* part) { return lowerCase.find(part) != lowerCase.npos; };
    const bool hasScheme = has("http://") || has("https://");
    if (!hasScheme && !has("www")) co_return;
    loadImageTexture(hasScheme ? path : "https://" + path, w, h, [callback](const LoadedTexture& texture) {
        if (texture) callback(CreateSprite(texture));
    });
}
