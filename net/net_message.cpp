/*
 * Registers the message classes by name and packs a message with the packing that its class
 * chooses.
 */
#include "net/net_message.h"

#include "engine/core/convert.h"
#include "engine/core/register.h"
#include "framework/core/reflection.h"
#include "net/net_packing_json.h"

namespace {

const auto message = engine::Register<NetMessage>("NetMessage");
const auto json =
    engine::Register<PJson, NetMessage>("PJson").Property("_id", &PJson::Id, &PJson::SetId);
const auto reply =
    engine::Register<PJsonRet, PJson>("PJsonRet").Fields<&PJsonRet::code, &PJsonRet::err>();

}  // namespace

engine::Bytes NetMessage::Pack() {
  NetPacking* packing = GetNetPacking();
  // Without a packing the result is empty bytes, which NetRequest::Send ignores.
  return packing ? packing->Pack(this) : engine::Bytes();
}

std::string PJson::Id() const {
  if (!id_.empty()) return id_;
  // The null instance fits because `sid` is registered as a static field of the class.
  const engine::TypeInfo* type = TypeMemberCache::Get(*this);
  return type ? engine::ToText(ReflectionUtil::GetFieldValue(*type, "sid", nullptr)) : "";
}

NetPacking* PJson::GetNetPacking() const { return &NetPackingJson::Instance(); }
