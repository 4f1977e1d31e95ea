// A page inside a window: a tab's, or one of a pager. It hears when it becomes the current one.
#pragma once

#include "engine/ui/template_event.h"
#include "ui/framework/binding/base_ctrl.h"

class PageBase : public BaseCtrl {
 public:
  engine::TemplateEvent onActivate;  // called only when the template names a listener
  engine::TemplateEvent onDeactivate;

  void Enter() override { OnActivate(); }
  void Exit() override { OnDeactivate(); }

  virtual void OnActivate();
  virtual void OnDeactivate();
};
