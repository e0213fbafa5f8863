// The SDK has views of its own, apart from the game's: popups on a stack (popup_manager.h) and one screen at a time
// (screen_manager.h). They are found by class. Here is what both kinds share.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/widgets/button.h"
#include "engine/widgets/canvas.h"

namespace GamePlugins {

/// Where its object has a ClipPlayer with clips "show" and "hide", they play.
class BaseView : public Component {
  public:
    bool isCache = false;       // cached and hidden when it closes
    bool isFixedCache = false;  // also survives Release
    Ref<Button> backBtn;

    virtual void SetupUI();
    virtual void Refresh() {}
    virtual void OnShowFinish();
    virtual void OnCloseClick() { Hide(); }
    virtual void Hide() = 0;

    /// Its place among its siblings; -1 leaves it.
    void ChangeSortOrder(int newSortOrder);
    /// In seconds; 0 for a clip that it does not have.
    float GetAnimationClipDuration(std::string_view clip) const;

    void Start() override { SetupUI(); }

    FIELDS(BaseView, isCache, isFixedCache, backBtn)

  protected:
    using Action = std::function<void()>;

    /// Returns its length: 0 without such a clip, and at time scale 0.
    float PlayClip(std::string_view clip);
    /// Closes when its hide clip is over.
    void Leave();
    virtual void Close() = 0;

    Action showCompletedCallback, hideCompletedCallback;
};

/// A factory and cache for views of one kind, one for each class.
template <class View>
class ViewManager : public Component {
  public:
    Ref<Canvas> canvas;
    Ref<Object> parent;              // of the views
    std::vector<Ref<View>> prefabs;  // hidden templates

    void SetSortingOrder(int order) { canvas->SetOrder(order); }
    void ResetOrder() { canvas->SetOrder(defaultSortingOrder); }
    /// Destroys the closed views that were kept.
    void Release() {
        std::erase_if(cached, [](auto& view) {
            if (view && view->isFixedCache) return false;
            if (view) view->object->Destroy();
            return true;
        });
    }
    /// Whether there is a template of this class.
    template <class T>
    bool Contains() const {
        return First<T>(prefabs) != nullptr;
    }

    void Awake() override { defaultSortingOrder = canvas->Order(); }

  protected:
    template <class T>
    static T* First(const std::vector<Ref<View>>& views) {
        for (auto& view : views)
            if (auto found = dynamic_cast<T*>(view.Get())) return found;
        return nullptr;
    }
    template <class T>
    static T* Singleton() {
        if constexpr (requires { T::Instance.Get(); })
            return T::Instance.Get();
        else
            return nullptr;
    }
    /// The cached view, or a new one; nullptr, with an error logged, without a template.
    template <class T>
    T* CachedOrNew() {
        if (auto kept = First<T>(cached)) return kept;
        if (auto original = First<T>(prefabs)) return Clone(*original->object, *parent).template Get<T>();
        LogError(object->name + " has no template of the wanted class");
        return nullptr;
    }
    void Uncache(View& view) { std::erase(cached, &view); }
    void CacheOrDestroy(View& view, const std::string& kind) {
        if (!view.isCache) return view.object->Destroy();
        view.object->Hide();
        if (std::ranges::count(cached, &view))
            LogError("mysdk: " + kind + " Destroy " + view.object->name + ", cache follow err");
        else
            cached.push_back(&view);
    }

    /// A manager from its view file. It lives as long as the game.
    template <class Manager>
    static Manager* LoadResource(const std::string& name) {
        auto made = Instantiate("views/" + name + ".yaml", scene.Root());
        if (!made) return nullptr;
        made->name = "[" + name + "]";
        return made->template Get<Manager>();
    }

  private:
    std::vector<Ref<View>> cached;
    int defaultSortingOrder = 0;
};

}  // namespace GamePlugins
