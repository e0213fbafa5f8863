/*
 * Supplies the parts of the look processors that need more than a one-line answer. Most follow
 * ChangeProcessor: Wanted names the new value, and the base remembers the old one, stops a running
 * tween and writes or tweens. Three work differently: the bucket filler writes art straight into
 * its next place, the fill processor animates how much of a picture is revealed, and the progress
 * processor blends from a remembered colour.
 */
#include "core/processors/look_processors.h"

namespace Processable {

// Pictures

void SetSpriteProcessor::Do() {
    // Reads the origin anew on each call, so Undo returns to the art shown just before the latest
    // Do, not to that of the scene's start.
    ChangeProcessor::Initialize();
    ChangeProcessor::Do();
}

std::optional<std::shared_ptr<Art>> CopySpriteProcessor::Wanted(ArtRenderer&) const {
    // An empty optional leaves the target as it is. A source that exists but has no art is
    // different: its null art is copied.
    if (!source) return {};
    return source->art;
}

void SetSpriteInBucketProcessor::FillSpriteIndex(int spriteIndex) {
    // A negative index turns into a huge size_t and is refused by the same comparison. A refused
    // call does not use up a place.
    if (spriteRendererIndex >= spriteRenderers.size() || size_t(spriteIndex) >= sprites.size()) return;
    // The index moves on before the place is tested, so an empty reference is skipped at the cost
    // of one call. FillSpriteIndex(2) and then (0) put sprites 2 and 0 into places 0 and 1.
    auto& place = spriteRenderers[spriteRendererIndex++];
    if (!place) return;
    place->art = sprites[size_t(spriteIndex)];
    place->object->Show();
}

void FillSpriteProcessor::Initialize() {
    auto picture = spriteRenderer.Of(Host());
    if (!picture) return;
    // Indexed by the number of FillDirection, so both must keep the same order; the clamp keeps a
    // number outside 0 to 3 within the table.
    static constexpr Reveal reveals[] = {Reveal::Rightwards, Reveal::Leftwards, Reveal::Upwards, Reveal::Downwards};
    picture->reveal = reveals[std::clamp(int(direction), 0, 3)];
    picture->SetRevealed(fillType == FillType::Fill ? startValue : endValue);
}
void FillSpriteProcessor::Do() {
    auto picture = spriteRenderer.Of(Host());
    if (!picture) return;
    bool isFill = fillType == FillType::Fill;
    // Clear swaps the two ends: with startValue 0 and endValue 1 it runs from 1 down to 0,
    // starting where Initialize left the picture.
    Change(*picture, "revealed", isFill ? startValue : endValue, isFill ? endValue : startValue, fillTime,
           [picture](float part) { picture->SetRevealed(part); })
        .Ease(Ease::Linear);
}

// Colours

void ChangeSpriteColorProcessor::Initialize() {
    // The origin is the configured colour, not the one found on the renderer, so Undo goes to
    // startColor. A Do without earlier initialization comes through here as well.
    origin = startColor;
    if (spriteRenderer) spriteRenderer->SetColor(startColor);
}

// Order

std::optional<SortingOf::Value> SetRendererSortingOrderProcessor::Wanted(Renderer&) const {
    // The layer name is looked up on each Do, so a changed name takes effect on the next one.
    return SortingOf::Value{Renderer::LayerNamed(sortingLayerName), orderInLayer};
}
std::optional<SortingOf::Value> SetFocusSpriteRendererObjectProcessor::Wanted(Renderer&) const {
    return SortingOf::Value{Renderer::LayerNamed(TARGET_SORTING_LAYER_NAME), 100};
}

void FillSpriteRendererAlphaProgressProcessor::Initialize() {
    if (spriteRenderer) originalColor = spriteRenderer->GetColor();
}
void FillSpriteRendererAlphaProgressProcessor::Do(float progress) {
    // Without a renderer Initialize leaves the colour empty, and the test on the next line then
    // keeps it from being dereferenced. A progress of 1.5 acts as 1.
    if (!originalColor) Initialize();
    if (spriteRenderer) spriteRenderer->SetColor(Mix(*originalColor, targetColor, std::clamp(progress, 0.f, 1.f)));
}

}  // namespace Processable

COMPONENT(Processable::SetSpriteProcessor, Processable::Processor)
COMPONENT(Processable::CopySpriteProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpriteMaskSpriteProcessor, Processable::Processor)
COMPONENT(Processable::SetSpriteInBucketProcessor, Processable::Processor)
COMPONENT(Processable::FillSpriteProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpriteAlphaProcessor, Processable::Processor)
COMPONENT(Processable::SetSpriteRendererColorProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpriteColorProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpriteInteractionProcessor, Processable::Processor)
COMPONENT(Processable::SetRendererSortingOrderProcessor, Processable::Processor)
COMPONENT(Processable::SetSpriteRendererSortingLayerProcessor, Processable::SetRendererSortingOrderProcessor)
COMPONENT(Processable::SetFocusSpriteRendererObjectProcessor, Processable::Processor)
COMPONENT(Processable::SetFocusRendererObjectProcessor, Processable::Processor)
COMPONENT(Processable::FillSpriteRendererAlphaProgressProcessor, Processable::ProgressProcessor)
