// Short movements that tell what has happened to somebody, the same wherever he is shown.
#pragma once

namespace engine {
class Image;
class SceneObject;
}  // namespace engine

namespace Motions {

void Shake(engine::SceneObject& face);         // he was hit; the face fills what is around it
void Swell(engine::SceneObject& object);       // something has grown
void Glide(engine::Image& bar, float share);   // to its new length
void Drain(engine::Image& wound, float left);  // what was lost is seen for a moment, then it goes

}  // namespace Motions
