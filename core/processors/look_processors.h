// Processors that change how things look: pictures, colours, masks, order.
#pragma once

#include "core/processors/change_processor.h"
#include "engine/graphics/picture.h"

namespace Processable {

// Has no Move, so ChangeProcessor writes the art at once whatever Seconds() returns. The shared
// pointer held as origin keeps the old art alive for Undo.
struct SpriteOf {
    using Target = ArtRenderer;
    using Value = std::shared_ptr<Art>;
    static Value Get(const Target& renderer) { return renderer.art; }
    static void Set(Target& renderer, const Value& art) { renderer.art = art; }
};
// Offers Move, so a change with positive Seconds() is tweened; with 0 the base falls back to Set.
struct ColorOf {
    using Target = Renderer;
    using Value = Color;
    static Value Get(const Target& renderer) { return renderer.GetColor(); }
    static void Set(Target& renderer, Value color) { renderer.SetColor(color); }
    // The base keeps the returned tween and stops it before the next change, so two changes by one
    // processor do not compete.
    static Tween Move(Target& renderer, Value color, float seconds) { return ColorTo(renderer, color, seconds); }
};
// Tweened like ColorOf, but remembers and restores a single number instead of a whole colour.
struct AlphaOf {
    using Target = Renderer;
    using Value = float;
    static Value Get(const Target& renderer) { return renderer.Alpha(); }
    static void Set(Target& renderer, Value alpha) { renderer.SetAlpha(alpha); }
    static Tween Move(Target& renderer, Value alpha, float seconds) { return FadeTo(renderer, alpha, seconds); }
};
// An enumeration has no values in between, so there is no Move and the change is immediate.
struct MaskInteractionOf {
    using Target = Renderer;
    using Value = MaskInteraction;
    static Value Get(const Target& renderer) { return renderer.maskInteraction; }
    static void Set(Target& renderer, Value interaction) { renderer.maskInteraction = interaction; }
};
// Treats layer and order as one value, so that Undo puts both back together.
struct SortingOf {
    using Target = Renderer;
    struct Value {
        // Get and the Wanted methods fill this by position, layer first. Swapping the two would
        // still compile and exchange their meaning.
        int layer, order;
    };
    static Value Get(const Target& renderer) { return {renderer.Layer(), renderer.Order()}; }
    static void Set(Target& renderer, Value sorting) {
        renderer.SetLayer(sorting.layer);
        renderer.SetOrder(sorting.order);
    }
};

// Pictures

class SetSpriteProcessor : public ChangeProcessor<SpriteOf> {
  public:
    std::shared_ptr<Art> sprite;
    Ref<ArtRenderer> spriteRenderer;

    // Empty on purpose of the class's order of work: the origin is read in Do, so nothing is
    // remembered at initialization.
    void Initialize() override {}
    void Do() override;

    FIELDS(SetSpriteProcessor, sprite, spriteRenderer)

  protected:
    ArtRenderer* Changed() const override { return spriteRenderer.Get(); }
    // Always holds a value, so a null sprite is written too and empties the renderer.
    std::optional<std::shared_ptr<Art>> Wanted(ArtRenderer&) const override { return sprite; }
};

class CopySpriteProcessor : public ChangeProcessor<SpriteOf> {
  public:
    // Only target is written and restored; source is read at the time of Do, so later changes to
    // it are not followed.
    Ref<ArtRenderer> target, source;
    FIELDS(CopySpriteProcessor, target, source)

  protected:
    ArtRenderer* Changed() const override { return target.Get(); }
    std::optional<std::shared_ptr<Art>> Wanted(ArtRenderer&) const override;
};

class ChangeSpriteMaskSpriteProcessor : public ChangeProcessor<SpriteOf> {
  public:
    Ref<Mask> targetSpriteMask;
    std::shared_ptr<Art> spriteBackground;
    FIELDS(ChangeSpriteMaskSpriteProcessor, targetSpriteMask, spriteBackground)

  protected:
    // A Mask is passed on as an ArtRenderer, which lets SpriteOf serve masks without traits of
    // their own.
    ArtRenderer* Changed() const override { return targetSpriteMask.Get(); }
    std::optional<std::shared_ptr<Art>> Wanted(ArtRenderer&) const override { return spriteBackground; }
};

/// Fills the places of a container one after the other.
class SetSpriteInBucketProcessor : public DoOnlyProcessor {
  public:
    std::vector<Ref<ArtRenderer>> spriteRenderers;
    std::vector<std::shared_ptr<Art>> sprites;

    // The work is done through the FillSpriteIndex operation, which needs an index that Do does
    // not have.
    void Do() override {}
    void FillSpriteIndex(int spriteIndex);

    FIELDS(SetSpriteInBucketProcessor, spriteRenderers, sprites)
    OPERATIONS(SetSpriteInBucketProcessor, FillSpriteIndex)

  private:
    // The next place to fill. It only grows, and once it equals the number of places further calls
    // do nothing. It is not among the FIELDS, as it is running state.
    size_t spriteRendererIndex = 0;
};

/// A picture appears, or vanishes, from one side to the other.
class FillSpriteProcessor : public Processor {
  public:
    // The numbers index the table of reveals in Initialize. A new direction needs an entry there
    // at the same position and a higher clamp limit.
    enum class FillDirection : int { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
    enum class FillType : int { Fill, Clear };
    Own<Picture> spriteRenderer;
    FillDirection direction = FillDirection::LeftToRight;
    FillType fillType = FillType::Fill;
    // Shares of the picture that are revealed. Fill goes from startValue to endValue, Clear the
    // other way, so the same pair serves both.
    float startValue = 0, endValue = 1;
    float fillTime = 0;

    void Initialize() override;
    void Do() override;
    // Leaves the picture as Do left it; Initialize is what puts it back to the beginning of its
    // run.
    void Undo() override {}

    FIELDS(FillSpriteProcessor, spriteRenderer, direction, fillType, startValue, endValue, fillTime)
};

// Colours

class ChangeSpriteAlphaProcessor : public ChangeProcessor<AlphaOf> {
  public:
    Own<Renderer> spriteRenderer;
    // The duration applies to Do alone. As TakesTimeBack is not overridden, Undo restores the
    // alpha at once.
    float alphaValue = 0, duration = 0;
    FIELDS(ChangeSpriteAlphaProcessor, spriteRenderer, alphaValue, duration)

  protected:
    // The renderer is resolved through the host on each call and may be null, in which case the
    // base does nothing.
    Renderer* Changed() const override { return spriteRenderer.Of(Host()); }
    std::optional<float> Wanted(Renderer&) const override { return alphaValue; }
    float Seconds() const override { return duration; }
};

class SetSpriteRendererColorProcessor : public ChangeProcessor<ColorOf> {
  public:
    Ref<Renderer> spriteRenderer;
    Color targetColor;
    float duration = 0;
    FIELDS(SetSpriteRendererColorProcessor, spriteRenderer, targetColor, duration)

  protected:
    Renderer* Changed() const override { return spriteRenderer.Get(); }
    std::optional<Color> Wanted(Renderer&) const override { return targetColor; }
    float Seconds() const override { return duration; }
    // Makes Undo use the duration too: with 0.5, the colour takes half a second each way. An Undo
    // in the middle of the change first stops the running tween.
    bool TakesTimeBack() const override { return true; }
};

/// Sets its start colour on initialization.
class ChangeSpriteColorProcessor : public ChangeProcessor<ColorOf> {
  public:
    Ref<Renderer> spriteRenderer;
    // startColor is also what Undo returns to, because Initialize stores it as the origin.
    Color startColor, endColor;
    float duration = 0;

    void Initialize() override;

    FIELDS(ChangeSpriteColorProcessor, spriteRenderer, startColor, endColor, duration)

  protected:
    Renderer* Changed() const override { return spriteRenderer.Get(); }
    std::optional<Color> Wanted(Renderer&) const override { return endColor; }
    // Used on the way to endColor; the way back is immediate.
    float Seconds() const override { return duration; }
};

/// Blends to a colour by a progress value.
class FillSpriteRendererAlphaProgressProcessor : public ProgressProcessor {
  public:
    Ref<Renderer> spriteRenderer;
    Color targetColor;

    void Initialize() override;
    // Without a progress value the blend is complete. Both forms of Do are declared here because
    // declaring just one would hide the other inside this class.
    void Do() override { Do(1); }
    void Do(float progress) override;
    // A progress of 0 gives back the original colour. If none has been read yet, the present
    // colour is taken as the original first, so nothing visible changes.
    void Undo() override { Do(0); }

    FIELDS(FillSpriteRendererAlphaProgressProcessor, spriteRenderer, targetColor)

  private:
    // Empty until a renderer has been read, which is how Do knows that it must still initialize.
    // Further calls blend from this colour and not from the last blend, so progress can go up and
    // down freely.
    std::optional<Color> originalColor;
};

// Masks and order

class ChangeSpriteInteractionProcessor : public ChangeProcessor<MaskInteractionOf> {
  public:
    Ref<Renderer> targetSpriteRenderer;
    MaskInteraction maskInteraction = MaskInteraction::None;
    FIELDS(ChangeSpriteInteractionProcessor, targetSpriteRenderer, maskInteraction)

  protected:
    Renderer* Changed() const override { return targetSpriteRenderer.Get(); }
    // None is a value like the others here: it is written, not taken as a wish to leave the
    // renderer alone.
    std::optional<MaskInteraction> Wanted(Renderer&) const override { return maskInteraction; }
};

class SetRendererSortingOrderProcessor : public ChangeProcessor<SortingOf> {
  public:
    Ref<Renderer> target;
    // Both this and orderInLayer are written on Do, so a processor meant to change the order alone
    // must still name the right layer.
    std::string sortingLayerName = "Default";
    int orderInLayer = 0;
    FIELDS(SetRendererSortingOrderProcessor, target, sortingLayerName, orderInLayer)

  protected:
    Renderer* Changed() const override { return target.Get(); }
    std::optional<SortingOf::Value> Wanted(Renderer&) const override;
};
// Adds no behaviour; it is a type of its own so that it can be registered under its own name.
class SetSpriteRendererSortingLayerProcessor : public SetRendererSortingOrderProcessor {};

/// Draws the picture in front of everything else in the scene.
class SetFocusSpriteRendererObjectProcessor : public ChangeProcessor<SortingOf> {
  public:
    static constexpr const char* TARGET_SORTING_LAYER_NAME = "Focusing";
    Own<Renderer> spriteRenderer;
    FIELDS(SetFocusSpriteRendererObjectProcessor, spriteRenderer)

  protected:
    // Subclasses can replace the choice of renderer here and keep the layer and order given by
    // Wanted.
    Renderer* Changed() const override { return spriteRenderer.Of(Host()); }
    std::optional<SortingOf::Value> Wanted(Renderer&) const override;
};
class SetFocusRendererObjectProcessor : public SetFocusSpriteRendererObjectProcessor {
  public:
    Ref<Renderer> renderer;
    FIELDS(SetFocusRendererObjectProcessor, renderer)

  protected:
    // Replaces the inherited choice, so spriteRenderer is not consulted in this class; an empty
    // renderer means that nothing happens.
    Renderer* Changed() const override { return renderer.Get(); }
};

}  // namespace Processable
