/*
 * Passes a page's entering and leaving on to the template's listeners; subclasses can override
 * OnActivate and OnDeactivate to act on them in code.
 */
#include "ui/framework/windows/page_base.h"

#include "engine/core/register.h"
#include "engine/ui/register_ui.h"

static const auto type = engine::Register<PageBase, BaseCtrl>("PageBase")
                             .Fields<&PageBase::onActivate, &PageBase::onDeactivate>();

void PageBase::OnActivate() {
  if (onActivate.HasCall()) onActivate.Invoke(Owner());
}

void PageBase::OnDeactivate() {
  if (onDeactivate.HasCall()) onDeactivate.Invoke(Owner());
}
