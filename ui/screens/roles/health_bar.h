// How well somebody is: the bright part of the bar is what a fight can still take from him, the
// dark one the health that soup brings back. Whoever is tired reads how much of the first is left.
#pragma once

class BaseCtrl;
class RoleBody;

namespace HealthBar {

// In a template with the parts imageHp, imageSp, textStamina, and textHealth, whose text takes the
// health and the most of it.
void Show(const BaseCtrl& window, const RoleBody& body);

}  // namespace HealthBar
