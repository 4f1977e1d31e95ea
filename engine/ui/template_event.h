// Whom a control tells: a method that its template names, and listeners that code adds.
#pragma once

#include <string>

#include "engine/core/delegate.h"

namespace engine {

class SceneObject;

class TemplateEvent {
 public:
  TemplateEvent() = default;
  TemplateEvent(const TemplateEvent&) = default;
  // Takes over what the other has from its template; the listeners of code belong to each alone.
  TemplateEvent& operator=(const TemplateEvent& other);

  // A call written in a template: "Close", or "ShowUI(UIRole 12)" with an argument. It means the
  // method of that name on the nearest script at or above the control that has one.
  void SetCall(std::string call) { call_ = std::move(call); }
  const std::string& Call() const { return call_; }
  bool HasCall() const { return !call_.empty(); }

  void Add(const EventCallback& listener) { fromCode_.Add(listener); }
  void Remove(const EventCallback& listener) { fromCode_.Remove(listener); }
  void Clear() { fromCode_.Clear(); }  // the template's call stays

  // That of the template first. `from` is the control that reports.
  void Invoke(SceneObject* from, const Args& args = {});

 private:
  void MakeCall(SceneObject* from, const Args& args) const;

  std::string call_;
  Listeners fromCode_;
};

}  // namespace engine
