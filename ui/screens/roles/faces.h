// Who has which portrait: read from a role, or from its row without making it.
#pragma once

#include <string>
#include <string_view>

#include "ui/screens/roles/portrait.h"

class JsonObject;
class Role;

namespace Faces {

Ref<engine::Sprite> Of(const Role& role, Portrait::Crop crop = Portrait::Crop::Head);
Ref<engine::Sprite> Of(const JsonObject& roleRow, Portrait::Crop crop = Portrait::Crop::Head);
// Of an account or a stranger: a face's number tells element, temper and sex, see LookOf.
Ref<engine::Sprite> Of(std::string_view name, std::string_view icon, int age = 18,
                       Portrait::Crop crop = Portrait::Crop::Head);

// The character that a name's bearer has for a face. English families have one too.
char32_t LetterOf(std::string_view name);

// Element, temper and sex of a face's number: men are 1 to 50, women 101 to 150.
Portrait::Person LookOf(std::string_view icon);

}  // namespace Faces
