#include "engine/animation/skeleton.h"

#include "engine/animation/figure_names.h"
#include "engine/base/files.h"
#include "engine/graphics/painter.h"
#include "engine/scene/scene.h"

void Who::Read(Reader& reader, const Data& written) {
    if (written.kind == Data::Map) {
        data = SkeletonData::Read(written);
        return;
    }
    data = SkeletonData::Find(reader.folder, written.text);
    if (data) return;
    Nearest nearest(written.text);
    nearest.AmongFiles("characters", {".yaml"});
    Reader::Problem(written, "there is no character '" + written.text + "'" + nearest.Question());
}

Puppet& Skeleton::Body() {
    if (body) return *body;
    if (!who.data) who.data = std::make_shared<SkeletonData>();
    body = std::make_unique<Puppet>(who.data);
    body->onEvent = [this](const std::string& event) { onEvent(event); };
    // Those who share a name still breathe on their own.
    body->lifeTime = float(std::hash<std::string>()(object ? object->Path() : "") % 1000) / 100;
    body->timeScale = speed;
    if (!skin.empty()) body->SetSkins("", skin);
    if (!mood.empty()) body->Wear("mood", mood);
    if (!animation.empty() && !who.data->animations->empty()) body->Play(animation, loop);
    body->Apply();
    return *body;
}

void Skeleton::Become(std::shared_ptr<const SkeletonData> other) {
    who.data = std::move(other);
    Body().Become(who.data);
}

void Skeleton::PlayOnce(std::string name) {
    std::string before(Body().Playing());
    if (Body().Play(name, false) && !before.empty()) Body().Queue(before, true);
}

void Skeleton::LateUpdate() {
    Puppet& puppet = Body();
    std::erase_if(followers, [](auto& follower) { return !follower; });
    for (size_t i = 0; i < followers.size(); ++i)
        if (followers[i]->mode == BoneFollower::Mode::Override) followers[i]->Follow();
    puppet.Advance(gameTime.delta);
    for (size_t i = 0; i < followers.size(); ++i)
        if (followers[i] && followers[i]->mode == BoneFollower::Mode::Follow) followers[i]->Follow();
}

Affine Skeleton::BonePlace(int bone) { return object->World() * Turned() * Body().Place(bone); }

namespace {
/// A grid whose rows are as wide as the bone is there. A strong swell needs more columns, or lines would zigzag.
void AddSwollen(Mesh& mesh, const Rect& frame, const Swell& swell, Color color, float pixelsHigh) {
    const float strength = std::abs(swell.widths.x - 1) + std::abs(swell.widths.y - 1);
    constexpr float pixelsPerRow = 8;
    const int rows = std::clamp(int(pixelsHigh / pixelsPerRow), 2, 20);
    const int columns = std::clamp(int(strength * float(rows)), 1, 12);
    const int first = int(mesh.corners.size());
    for (int row = 0; row <= rows; ++row) {
        const float v = float(row) / rows, y = frame.min.y + v * frame.Size().y, width = swell.WidthAt(y);
        for (int column = 0; column <= columns; ++column) {
            const float u = float(column) / float(columns);
            mesh.corners.push_back({{(frame.min.x + u * frame.Size().x) * width, y}, {u, v}, color});
            if (row == 0 || column == 0) continue;
            const int here = first + row * (columns + 1) + column, below = here - columns - 1;
            for (int corner : {below - 1, below, here, below - 1, here, here - 1})
                mesh.indices.push_back(uint16_t(corner));
        }
    }
}
}  // namespace

void Skeleton::DrawPiece(Painter& painter, const Puppet::Piece& piece, const Affine& place) {
    // The figure's own size decides how sharp a piece is: breathing does not draw it anew.
    const Vector2 size = piece.frame.Size() / Body().Figure().pixelsPerUnit;
    static Mesh mesh;  // reused: a crowd has a thousand pieces
    mesh.corners.clear();
    mesh.indices.clear();
    if (piece.swell.IsEven())
        mesh.AddQuad(piece.frame, piece.color * color);
    else
        AddSwollen(mesh, piece.frame, piece.swell, piece.color * color, size.y * painter.PixelsPerUnit(place));
    painter.Draw({.texture = &piece.art->TextureFor(painter, place, size), .fill = fillColor, .fillPhase = fillPhase},
                 mesh, place * piece.place);
}

void Skeleton::Draw(Painter& painter) {
    const Affine place = object->World() * Turned();
    for (auto& piece : Body().Pieces())
        if (!std::ranges::count(drawnElsewhere, piece.slot)) DrawPiece(painter, piece, place);
}

namespace {
Rect BoundsOf(const std::vector<Puppet::Piece>& pieces, const Affine& place) {
    Rect bounds{{1e9f, 1e9f}, {-1e9f, -1e9f}};
    for (auto& piece : pieces) {
        auto [min, max] = piece.frame;
        const Vector2 widest = {std::max({1.f, piece.swell.widths.x, piece.swell.widths.y}), 1};
        for (Vector2 corner : {min, max, Vector2{min.x, max.y}, Vector2{max.x, min.y}})
            bounds.Include(place * piece.place * (corner * widest));
    }
    return pieces.empty() ? Rect{} : bounds;
}
}  // namespace

Rect Skeleton::LocalBounds() const { return BoundsOf(const_cast<Skeleton*>(this)->Body().Pieces(), Turned()); }

bool Skeleton::IsSeenAt(Vector2 place) const {
    const Vector2 inFigure = (object->World() * Turned()).Inverse() * place;
    return std::ranges::any_of(const_cast<Skeleton*>(this)->Body().Pieces(), [&](auto& piece) {
        return piece.art->IsSolidAt(piece.frame, piece.place.Inverse() * inFigure);
    });
}

void SkeletonPart::OnEnable() {
    Renderer::OnEnable();
    if (!skeleton) return;
    found.clear();
    for (auto& slot : slots)
        for (int one : skeleton->Body().Figure().FindSlots(slot)) found.push_back(one);
    if (found.empty()) LogError(object->Path() + ": the figure has none of these slots");
    skeleton->drawnElsewhere.insert(skeleton->drawnElsewhere.end(), found.begin(), found.end());
}

void SkeletonPart::OnDisable() {
    Renderer::OnDisable();
    if (skeleton) std::erase_if(skeleton->drawnElsewhere, [&](int slot) { return Has(slot); });
}

void SkeletonPart::Draw(Painter& painter) {
    if (!skeleton) return;
    const Affine place = object->World() * skeleton->Turned();
    for (auto& piece : skeleton->Body().Pieces())
        if (Has(piece.slot)) skeleton->DrawPiece(painter, piece, place);
}

Rect SkeletonPart::LocalBounds() const {
    if (!skeleton) return {};
    auto pieces = skeleton->Body().Pieces();
    std::erase_if(pieces, [&](auto& piece) { return !Has(piece.slot); });
    return BoundsOf(pieces, skeleton->Turned());
}

void BoneFollower::OnEnable() {
    if (!skeleton) return;
    found = skeleton->Body().Figure().FindBone(bone);
    if (found < 0) return LogError(object->Path() + ": there is no bone '" + bone + "'");
    skeleton->followers.push_back(this);
    Follow();
}

void BoneFollower::OnDisable() {
    if (!skeleton) return;
    std::erase_if(skeleton->followers, [&](auto& one) { return one == this; });
    skeleton->Body().LetGo(found);
}

void BoneFollower::SetMode(Mode to) {
    mode = to;
    if (skeleton) skeleton->Body().LetGo(found);
}

void BoneFollower::Follow() {
    const Affine figure = skeleton->object->World() * skeleton->Turned();
    if (mode == Mode::Override) return skeleton->Body().Hold(found, figure.Inverse() * object->World());
    const Affine place = figure * skeleton->Body().Place(found);
    object->SetPosition(place.origin);
    if (turns) object->SetAngle(Degrees(std::atan2(place.right.y, place.right.x)));
}

void Skeleton::Validate(const Data& fields) const {
    FigureNames names(this, fields);
    if (who.data && !who.data->animations->empty()) names.CheckAnimation(animation);
    names.CheckClothing("mood", mood);
    for (auto& name : skin) names.CheckSkin(name);
}

void Skeleton::ValidateCall(std::string_view operation, const Data& arguments) const {
    FigureNames names(this, arguments);
    auto first = FigureNames::Argument(arguments, 0);
    if (operation == "Play" || operation == "PlayOnce" || operation == "PlayToEnd") names.CheckAnimation(first);
    if (operation == "Feel") names.CheckClothing("mood", first);
    if (operation == "Wear") names.CheckClothing(first, FigureNames::Argument(arguments, 1));
    if (operation == "TakeOff") names.CheckClothing(first, "none");
}

void SkeletonPart::Validate(const Data& fields) const {
    for (auto& slot : slots) FigureNames(skeleton.Get(), fields).CheckSlot(slot);
}

void BoneFollower::Validate(const Data& fields) const { FigureNames(skeleton.Get(), fields).CheckBone(bone); }

COMPONENT(Skeleton, Renderer)
SHORT_FORM(Skeleton, "character", who)
COMPONENT(SkeletonPart, Renderer)
COMPONENT(BoneFollower, Component)
