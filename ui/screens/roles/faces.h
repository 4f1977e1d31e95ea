// Who has which portrait: read from a role, or from its row without making it. Windows ask
// GameHelper::Face.
#pragma once

#include <string>
#include <string_view>

#include "ui/screens/roles/portrait.h"

class JsonObject;
class Role;

namespace Faces {

Ref<engine::Sprite> Of(const Role& role, Portrait::Crop crop);
Ref<engine::Sprite> Of(const JsonObject& roleRow, Portrait::Crop crop);
// Of an account or a stranger: a face's number tells element, temper and sex, see LookOf.
Ref<engine::Sprite> Of(std::string_view name, std::string_view icon, int age, Portrait::Crop crop);

// The character that a name's bearer has for a face. English families have one too.
char32_t LetterOf(std::string_view name);

// Element, temper and sex of a face's number: men are 1 to 50, women 101 to 150.
Portrait::Person LookOf(std::string_view icon);

}  // namespace Faces
