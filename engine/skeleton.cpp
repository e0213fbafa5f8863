/*
 * Shows a puppet made from skeleton data as a scene component and ties other objects to its bones.
 * Body builds the puppet on first use from the fields as they stand then, and the other methods
 * reach it through Body. Each LateUpdate lets overriding followers set their bones, advances the
 * puppet, then lets the rest follow the new pose.
 */
#include "engine/skeleton.h"

#include "engine/files.h"
#include "engine/painter.h"
#include "engine/scene.h"

void Who::Read(Reader& reader, const Data& written) {
    // A map holds the figure itself; anything else is a name, looked up beside the file being read
    // and then among the shared characters.
    if (written.kind == Data::Map) {
        data = SkeletonData::Read(written);
        return;
    }
    std::string own = reader.folder + "/" + written.text + ".yaml", shared = "characters/" + written.text + ".yaml";
    if (Files::Find(own))
        data = SkeletonData::Load(own);
    else if (Files::Find(shared))
        data = SkeletonData::Load(shared);
    if (!data) Reader::Problem(written, "there is no character '" + written.text + "'");
}

Puppet& Skeleton::Body() {
    if (body) return *body;
    if (!who.data) who.data = std::make_shared<SkeletonData>();
    body = std::make_unique<Puppet>(who.data);
    // The handler keeps `this`, so the skeleton must stay at its address as long as the puppet
    // lives.
    body->onEvent = [this](const std::string& event) { onEvent(event); };
    // Those who share a name still breathe on their own.
    body->lifeTime = float(std::hash<std::string>()(object ? object->Path() : "") % 1000) / 100;
    body->timeScale = speed;
    if (!skin.empty()) body->SetSkins("", skin);
    if (!mood.empty()) body->Wear("mood", mood);
    if (!animation.empty() && !who.data->animations.empty()) body->Play(animation, loop);
    body->Apply();
    return *body;
}

void Skeleton::Become(std::shared_ptr<const SkeletonData> other) {
    // Set before Body is called, so that a puppet first built here already starts from the new
    // data.
    who.data = std::move(other);
    Body().Become(who.data);
}

void Skeleton::PlayOnce(std::string name) {
    // Copied before Play replaces it; it is queued again, looping, only if the new animation could
    // start.
    std::string before(Body().Playing());
    if (Body().Play(name, false) && !before.empty()) Body().Queue(before, true);
}

void Skeleton::LateUpdate() {
    Puppet& puppet = Body();
    // Clears out empty references, so the first loop can use each follower unchecked; the second,
    // after Advance, checks again.
    std::erase_if(followers, [](auto& follower) { return !follower; });
    for (size_t i = 0; i < followers.size(); ++i)
        if (followers[i]->mode == BoneFollower::Mode::Override) followers[i]->Follow();
    puppet.Advance(gameTime.delta);
    for (size_t i = 0; i < followers.size(); ++i)
        if (followers[i] && followers[i]->mode == BoneFollower::Mode::Follow) followers[i]->Follow();
}

Affine Skeleton::BonePlace(int bone) { return object->World() * Turned() * Body().Place(bone); }

void Skeleton::Draw(Painter& painter) {
    const Affine place = object->World() * Turned();
    const float unit = 1 / Body().Figure().pixelsPerUnit;
    Mesh mesh;
    for (auto& piece : Body().Pieces()) {
        mesh.Clear();
        mesh.AddQuad(piece.frame, piece.color * color);
        Texture& texture = piece.art->TextureFor(painter, place, piece.frame.Size() * unit);
        painter.Draw({.texture = &texture, .fill = fillColor, .fillPhase = fillPhase}, mesh, place * piece.place);
    }
}

Rect Skeleton::LocalBounds() const {
    // Starts inside out, so that the first corner sets all sides; without pieces it stays so and
    // an empty Rect is returned.
    Rect bounds{{1e9f, 1e9f}, {-1e9f, -1e9f}};
    for (auto& piece : const_cast<Skeleton*>(this)->Body().Pieces()) {
        const Affine place = Turned() * piece.place;
        for (Vector2 corner : {piece.frame.min, piece.frame.max, Vector2{piece.frame.min.x, piece.frame.max.y},
                               Vector2{piece.frame.max.x, piece.frame.min.y}})
            bounds.Include(place * corner);
    }
    return bounds.min.x > bounds.max.x ? Rect{} : bounds;
}

void BoneFollower::OnEnable() {
    if (!skeleton) return;
    found = skeleton->Body().Figure().FindBone(bone);
    if (found < 0) return LogError(object->Path() + ": there is no bone '" + bone + "'");
    skeleton->followers.push_back(this);
    // Placed at once instead of waiting for the next LateUpdate.
    Follow();
}

void BoneFollower::OnDisable() {
    if (!skeleton) return;
    std::erase_if(skeleton->followers, [&](auto& one) { return one == this; });
    skeleton->Body().LetGo(found);
}

void BoneFollower::SetMode(Mode to) {
    mode = to;
    // Frees a bone that Override held; if the new mode is Override, the next Follow holds it
    // again.
    if (skeleton) skeleton->Body().LetGo(found);
}

void BoneFollower::Follow() {
    const Affine figure = skeleton->object->World() * skeleton->Turned();
    // The inverse turns the object's place in the world into one within the figure, which is what
    // Hold is given.
    if (mode == Mode::Override) return skeleton->Body().Hold(found, figure.Inverse() * object->World());
    const Affine place = figure * skeleton->Body().Place(found);
    object->SetPosition(place.origin);
    // The angle is that of the bone's x axis: a right vector of (0, 1) gives 90 degrees.
    if (turns) object->SetAngle(Degrees(std::atan2(place.right.y, place.right.x)));
}

COMPONENT(Skeleton, Renderer)
SHORT_FORM(Skeleton, "character", who)
COMPONENT(BoneFollower, Component)
