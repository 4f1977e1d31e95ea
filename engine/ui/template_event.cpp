/*
 * Fires an event in two steps: first the call text from the template, resolved by climbing from
 * the reporting control through its parents, then the listeners added in code. Assignment carries
 * over the text alone.
 */
#include "engine/ui/template_event.h"

#include "engine/core/log.h"
#include "engine/core/type_info.h"
#include "engine/scene/scene_object.h"

namespace engine {

TemplateEvent& TemplateEvent::operator=(const TemplateEvent& other) {
  call_ = other.call_;
  return *this;
}

void TemplateEvent::Invoke(SceneObject* from, const Args& args) {
  if (HasCall()) MakeCall(from, args);
  fromCode_.Emit(args);
}

void TemplateEvent::MakeCall(SceneObject* from, const Args& args) const {
  const size_t open = call_.find('(');
  const std::string name = call_.substr(0, open);
  Value argument = args.empty() ? Value() : args.front();
  // For "ShowUI(UIRole 12)" open is 6 and close 16, so the 9 characters from 7 on are passed.
  // Without brackets the event's first argument goes through instead.
  if (open != std::string::npos) {
    const size_t close = call_.rfind(')');
    argument = call_.substr(open + 1, close == std::string::npos ? close : close - open - 1);
  }
  for (SceneObject* at = from; at; at = at->Parent()) {
    for (const Ref<Script>& script : at->Scripts()) {
      const TypeInfo* type = TypeInfo::Of(*script);
      const Member* member = type ? type->Find(name) : nullptr;
      if (!member || member->kind != Member::Kind::Method) continue;
      // Holds the script while its method runs, since that may change the list that `script`
      // refers into.
      const Ref<Script> target = script;
      member->Set(target.get(), argument);
      return;
    }
  }
  Log::Warning("no script at or above " + (from ? from->Path() : std::string("?")) +
               " has a method " + name);
}

}  // namespace engine
