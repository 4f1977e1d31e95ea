/*
 * Loads the configuration tables into one map and answers look-ups from it. Prepare sets up the
 * codec, reads the index, takes over the tables written into it and then loads those it names.
 * Each of these passes from LoadJson through LoadFile, the codec and the parser into the map.
 * Failures while loading are logged and thrown, whereas a look-up of an absent table or row logs
 * and returns null.
 */
#include "framework/data/config_system.h"

#include <stdexcept>

#include "engine/core/register.h"
#include "engine/platform/files.h"
#include "framework/core/app.h"
#include "framework/data/settings.h"
#include "framework/storage/crypto_util.h"

namespace {

const auto type =
    engine::Register<ConfigSystem, SystemBase>("ConfigSystem")
        .Fields<&ConfigSystem::configPath, &ConfigSystem::encoded, &ConfigSystem::encodeAlg,
                &ConfigSystem::encodePwd, &ConfigSystem::numberSrc, &ConfigSystem::numberMap>();

[[noreturn]] void Fail(const std::string& reason) {
  // Logged before the throw, so the reason is on record whatever becomes of the exception.
  Log::Error(reason);
  throw std::runtime_error(reason);
}

Ref<JsonObject> AsTable(const Value& value, std::string_view name) {
  const Ref<JsonObject> table = value.As<JsonObject>();
  if (!table) Fail("not a configuration table: " + std::string(name));
  return table;
}

}  // namespace

ConfigSystem* App::Config() { return System<ConfigSystem>(); }

ConfigSystem::~ConfigSystem() {
  // JsonObject holds a bare pointer to digits_, which must be withdrawn before the member dies. If
  // another system has put its own in place since, that one stays.
  if (JsonObject::Substitution() == &digits_) JsonObject::SetSubstitution(nullptr);
}

std::string ConfigSystem::PassPhrase() const {
  return encodePwd.empty() ? Settings::Text("config.encodePwd") : encodePwd;
}

std::unique_ptr<CipherBase> ConfigSystem::CreateCrypt() const {
  return CryptoUtil::CreateCipher(encodeAlg, PassPhrase());
}

void ConfigSystem::Setup() {
  codec_ = TableCodec(encodeAlg, PassPhrase(), encoded);
  // Copies the two alphabets: a later change to numberSrc or numberMap has no effect until Setup
  // runs again.
  digits_ = {numberSrc, numberMap};
  JsonObject::SetSubstitution(&digits_);
}

Task<> ConfigSystem::Prepare() {
  // Must come first, since the index itself is decoded with the codec made here.
  Setup();
  Task<Value> load = LoadFile(TablePath("__index"));
  const Ref<JsonObject> index = AsTable(co_await load, "__index");
  // Tables held in the index need no file of their own. This member may be absent, but "names" may
  // not.
  if (const JsonObject* inlined = index->Child("nodes")) {
    for (const auto& [name, table] : *inlined) {
      tables_.Set(name.View(), AsTable(table, name.View()));
    }
  }
  const Ref<JsonArray> names = index->Array("names");
  if (!names) Fail("the index of the configuration tables lists no names");
  for (const Value& name : names->items) {
    if (!name.IsText()) Fail("the index of the configuration tables lists what is no name");
    Task<Value> table = LoadJson(std::string(name.AsText()));
    // The tables load one after another. A failure leaves through this line, so SetPrepared is
    // never reached with a table lacking.
    co_await table;
  }
  SetPrepared();
}

std::string ConfigSystem::TablePath(std::string_view table) const {
  return engine::Files::ShippedFolder() + configPath + std::string(table) + ".json";
}

// Tables are files of the program's own disk: reading them takes no frame.
Task<Value> ConfigSystem::LoadFile(std::string path, EventCallback done) {
  Value value;
  try {
    const engine::Bytes plain = codec_.DecodeFile(path, engine::Files::ReadBytes(path));
    value = JsonParser::ParseFile(engine::AsText(plain));
  } catch (const std::exception& error) {
    Fail("configuration file " + path + " cannot be read: " + error.what());
  }
  // Stands outside the try, so that an exception from the callback isn't reported as an unreadable
  // file. After a failed read it isn't called.
  done({value});
  co_return value;
}

// The name is taken by value: the coroutine keeps its own copy while it waits, when the caller's
// text may be gone.
Task<Value> ConfigSystem::LoadJson(std::string table, EventCallback done) {
  Task<Value> load = LoadFile(TablePath(table));
  const Value value = co_await load;
  // Stored before the callback runs, so the callback can already look the table up. A value that
  // is no table throws here and is never stored.
  tables_.Set(table, AsTable(value, table));
  done({value});
  co_return value;
}

JsonObject* ConfigSystem::GetJson(std::string_view table) const {
  // The pointer returned is borrowed from the map. Loading the table again puts another object in
  // its place, so don't hold it across that.
  const Ref<JsonObject>* found = tables_.Find(table);
  if (!found) Log::Error("json table not found: " + std::string(table));
  return found ? found->get() : nullptr;
}

JsonObject* ConfigSystem::GetJson(std::string_view table, std::string_view id) const {
  const JsonObject* rows = GetJson(table);
  if (!rows) return nullptr;
  // A row that is present but none counts as missing and is logged below; one of another kind,
  // such as a number, throws.
  if (const Value* row = rows->Find(id); row && !row->IsNone()) {
    if (JsonObject* found = row->As<JsonObject>()) return found;
    throw std::runtime_error("the row is no object: " + std::string(table) + "[" + std::string(id) +
                             "]");
  }
  Log::Error("json data not found: " + std::string(table) + "[" + std::string(id) + "]");
  return nullptr;
}

JsonObject* ConfigSystem::GetJson(std::string_view table, int id) const {
  // Row ids are texts in the tables, so 12 looks for "12".
  return GetJson(table, std::to_string(id));
}

void ConfigSystem::GetJson(std::string_view table, EventCallback done) {
  if (const Ref<JsonObject>* found = tables_.Find(table)) {
    done({*found});
  } else {
    // An absent table is no error here: it is loaded, and LoadJson calls back when it is stored.
    StartTask(LoadJson(std::string(table), done));
  }
}

bool ConfigSystem::HasRow(std::string_view table, std::string_view id) const {
  // Asks the map directly, because GetJson would log a missing table.
  const Ref<JsonObject>* rows = tables_.Find(table);
  return rows && (*rows)->Child(id);
}

std::string ConfigSystem::EncryptString(std::string_view text) const {
  return std::string(engine::AsText(Encrypt(engine::AsBytes(text))));
}

std::string ConfigSystem::DecryptString(std::string_view text) const {
  return std::string(engine::AsText(Decrypt(engine::AsBytes(text))));
}

engine::Bytes ConfigSystem::EncryptFile(std::string_view text, const std::string& path) const {
  // With an empty text the file at the path is both source and target: its encoded form replaces
  // it.
  const engine::Bytes result =
      text.empty() ? Encrypt(engine::Files::ReadBytes(path)) : Encrypt(engine::AsBytes(text));
  if (!path.empty()) engine::Files::Write(path, result);
  return result;
}

std::string ConfigSystem::DecryptFile(engine::BytesView bytes, const std::string& path) const {
  // Unlike EncryptFile, this leaves the file as it is and only returns the text.
  const engine::Bytes plain =
      bytes.empty() ? Decrypt(engine::Files::ReadBytes(path)) : Decrypt(bytes);
  return std::string(engine::AsText(plain));
}
