// Developers' aids that a scene may carry: screenshot keys, two layout trials, and a list of pictures by path.
#pragma once

#include "engine/graphics/picture.h"
#include "engine/widgets/box.h"

/// Saves a screenshot below the player's folder when its key is pressed.
class ScreenshotKey : public Component {
  public:
    std::string keyCode;

    void Update() override;

    FIELDS(ScreenshotKey, keyCode)

  private:
    virtual std::string NextFile() = 0;
    Routine Save(std::string path);
};

/// Image/Res<hour><minute><second>.png; counts them under "image".
class _ScreenCapture : public ScreenshotKey {
  public:
    _ScreenCapture() { keyCode = "space"; }

  private:
    std::string NextFile() override;
};

namespace OrvexSDK::Tools {
/// Screenshots/<folderName>/12-26-2026_01-30-00.png
class ScreenCaptureTool : public ScreenshotKey {
  public:
    std::string folderName;

    ScreenCaptureTool() { keyCode = "f3"; }

    FIELDS(ScreenCaptureTool, folderName)

  private:
    std::string NextFile() override;
};
}  // namespace OrvexSDK::Tools

/// A strip of pages that the keys A and D scroll through.
class TestPage : public Component {
  public:
    Ref<Object> content, pagePrefab;
    /// The strip: it is fitted around the pages and holds them.
    Ref<Box> tagPrefab;
    int pageCount = 10;
    float spacing = 50;
    float moveSpeed = 10;  // per second

    void Start() override;
    void Update() override;

    FIELDS(TestPage, content, pagePrefab, tagPrefab, pageCount, spacing, moveSpeed)
    REQUIRED(TestPage, content, pagePrefab, tagPrefab)

  private:
    float pageStep = 0;
    int currentPage = 0;
};

/// Keeps an object level with the top of a scrolling content, less half the viewport.
class Test : public Component {
  public:
    Ref<Box> contentRect, viewportRect;
    Ref<Object> objectToFollow;

    void Update() override;

    FIELDS(Test, contentRect, objectToFollow, viewportRect)
};

struct SpriteBindInfo {
    std::string objectPathOrId;
    std::shared_ptr<Art> sprite;
};

/// Lists the pictures below its object.
class GenAssetBundle : public Component {
  public:
    std::vector<Ref<Picture>> spritesToBundle;
    std::vector<SpriteBindInfo> binds;
    std::vector<std::shared_ptr<Art>> sprites;

    /// Fills spritesToBundle, with hidden ones too; the other two read that.
    void GenerateAssetBundle();
    void GenerateSpriteBinds();
    void GetSpriteBinds();

    FIELDS(GenAssetBundle, spritesToBundle)
    OPERATIONS(GenAssetBundle, GenerateAssetBundle, GenerateSpriteBinds, GetSpriteBinds)
};
