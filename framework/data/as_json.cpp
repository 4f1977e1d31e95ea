// What the core shows of itself as JSON.
#include "engine/platform/device.h"
#include "framework/core/app_util.h"
#include "framework/core/base_script.h"
#include "framework/data/json.h"
#include "framework/data/json_mapper.h"

using engine::Device;

std::string BaseScript::Serialize() {
  // Runs before the fields are written, so that an override can still bring them up to date.
  OnSerialize();
  return JsonMapper::ToText(this);
}

void BaseScript::Deserialize(const std::string& text) {
  // An empty text changes no field, and OnDeserialize isn't called either.
  if (text.empty()) return;
  JsonMapper::Populate(text, *this);
  // Comes after the fields are filled, so an override sees the values that were read.
  OnDeserialize();
}

Ref<JsonObject> AppUtil::DeviceInfo() {
  const Ref<JsonObject> info = Make<JsonObject>();
  info->SetItem("app_id", AppId());
  info->SetItem("app_version", VersionLabel());
  // The code goes out as text, like the version label, not as a number.
  info->SetItem("app_code", std::to_string(AppCode()));
  info->SetItem("platform", PlatformName());
  info->SetItem("device_id", DeviceUniqueId());
  info->SetItem("device_uid", DeviceUid());
  info->SetItem("device_model", Device::Model());
  info->SetItem("device_name", Device::Name());
  info->SetItem("os", Device::OperatingSystem());
  return info;
}
