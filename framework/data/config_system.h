// The configuration tables: the game's rules, texts and content, read once at the start and looked
// up by table and row id ever after. `App::Config()` is the way to it.
//
//   const JsonObject* row = App::Config()->GetJson("sound", "click");
//
// A table is an object of rows in the order of its file; rows are objects of columns. Look-ups give
// the table's own objects, never copies: a change to a row is seen by everybody.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/bytes.h"
#include "engine/core/text_map.h"
#include "framework/core/base_script.h"
#include "framework/data/digit_substitution.h"
#include "framework/data/json.h"
#include "framework/data/table_codec.h"

class CipherBase;

class ConfigSystem : public SystemBase {
 public:
  // Texts on the screen listen to it: the language has changed.
  static constexpr std::string_view EVENT_LANG_CHANGE = "config.lang.change";

  // ---- settings ----
  std::string configPath = "Config/";  // below the shipped files
  bool encoded = false;                // the table files are compressed and enciphered
  std::string encodeAlg = "aes-256-cbc";
  std::string encodePwd;  // the pass phrase; from the program's settings unless it is set
  std::string numberSrc = "0123456789,;-";
  std::string numberMap = "qzjxkvbpygwmfu";

  ~ConfigSystem() override;

  // Reads the index and every table that it lists. A file that cannot be read stops the start.
  Task<> Prepare() override;
  void Setup();  // the ciphers, from the settings

  // A whole table, and one of its rows. What is missing is logged and gives null.
  JsonObject* GetJson(std::string_view table) const;
  JsonObject* GetJson(std::string_view table, std::string_view id) const;
  JsonObject* GetJson(std::string_view table, int id) const;
  // Hands the table over, at once when it is loaded, else after loading it.
  void GetJson(std::string_view table, EventCallback done);
  bool HasRow(std::string_view table, std::string_view id) const;  // logs nothing

  // Reads a table later on, or any file of that form. What cannot be read is logged, and awaiting
  // it throws.
  Task<Value> LoadJson(std::string table, EventCallback done = {});
  Task<Value> LoadFile(std::string path, EventCallback done = {});

  // The form of table files: unchanged unless `encoded` is on.
  engine::Bytes Encrypt(engine::BytesView plain) const { return codec_.Encode(plain); }
  engine::Bytes Decrypt(engine::BytesView bytes) const { return codec_.Decode(bytes); }
  std::string EncryptString(std::string_view text) const;
  std::string DecryptString(std::string_view text) const;
  // Of the text, or of the file's own when it is empty; writes the result when there is a path.
  engine::Bytes EncryptFile(std::string_view text, const std::string& path) const;
  // Of the bytes, or of the file's when there are none.
  std::string DecryptFile(engine::BytesView bytes, const std::string& path) const;
  std::unique_ptr<CipherBase> CreateCrypt() const;  // the bare cipher, for tools that write tables

  // The hidden form of single values, for the "#" members of JsonObject.
  std::string EncryptStringMem(std::string_view text) const { return digits_.Encode(text); }
  std::string DecryptStringMem(std::string_view text) const { return digits_.Decode(text); }

 private:
  std::string TablePath(std::string_view table) const;
  std::string PassPhrase() const;

  engine::TextMap<Ref<JsonObject>> tables_;
  TableCodec codec_;
  DigitSubstitution digits_;
};
