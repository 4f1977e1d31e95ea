// Texts of the tables in templates: `text="#7001"`. A text label knows its id itself; any other
// text, a window's title or a button's caption, is kept up to date with the language here.
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "ui/framework/controls/text_ctrl.h"

namespace {

class LocalTexts : public BaseCtrl {
 public:
  struct Entry {
    Weak<engine::Script> script;
    const engine::Member* member;
    std::string id;
  };
  std::vector<Entry> entries;

  void Init() override {
    BaseCtrl::Init();
    Show();
  }
  void OnChangeLanguage(const Args& args) override { Show(); }

 private:
  void Show() {
    for (const Entry& entry : entries) {
      if (entry.script) entry.member->Set(entry.script.get(), S(entry.id));
    }
  }
};
const auto type = engine::Register<LocalTexts, BaseCtrl>("LocalTexts");

bool ShowText(const engine::template_rules::ValueTarget& target, const std::string& value) {
  if (!target.member || target.member->type.kind != engine::ValueType::Kind::Text) return false;
  if (target.attribute.ends_with("olor")) return false;  // "#c9a15a"
  const std::string id = value.substr(1);
  TextCtrl* text = target.object.Get<TextCtrl>();
  if (text && target.attribute == "text") {
    text->textId = id;
  } else {
    target.object.GetOrAdd<LocalTexts>()->entries.push_back({target.script, target.member, id});
  }
  return true;
}

const bool registered = [] {
  engine::template_rules::ValueForm('#', ShowText);
  return true;
}();

}  // namespace
