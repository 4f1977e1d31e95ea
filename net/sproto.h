// The sproto format: values as fields with numbered tags, and a packing that leaves out the many
// zeros in them. Bytes that break the format throw SprotoError.
//
//   void Mail::Encode(SprotoWriter& to) const {
//     to.Integer(0, id);
//     to.Text(1, subject);
//   }
//   void Mail::Decode(const SprotoFields& from) {
//     for (const SprotoField& field : from) {
//       if (field.tag == 0) id = field.Integer();
//       if (field.tag == 1) subject = field.Text();
//     }
//   }
#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"
#include "framework/core/types.h"

class SprotoError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

class SprotoFields;
class SprotoWriter;

// A value with fields. Tags that it does not know are skipped.
class SprotoType : public Object {
 public:
  virtual void Encode(SprotoWriter& to) const = 0;
  virtual void Decode(const SprotoFields& from) = 0;
};

// Takes the fields that are there, in the order of their tags.
class SprotoWriter {
 public:
  void Integer(int tag, int64_t value);
  void Boolean(int tag, bool value) { Integer(tag, value); }
  void Text(int tag, std::string_view text);
  void Struct(int tag, const SprotoType& value);

  void Integers(int tag, const std::vector<int64_t>& values);
  void Texts(int tag, const std::vector<std::string>& texts);
  template <class T>
  void Structs(int tag, const std::vector<Ref<T>>& values) {
    engine::Bytes list;
    for (const Ref<T>& value : values) AddChunk(list, Encoded(*value));
    Data(tag, list);
  }

  static engine::Bytes Encoded(const SprotoType& value);

 private:
  static void AddChunk(engine::Bytes& to, engine::BytesView bytes);
  void Entry(int tag, int entry);
  void Data(int tag, engine::BytesView bytes);

  std::vector<std::uint16_t> entries_;
  engine::Bytes data_;
  int nextTag_ = 0;
};

struct SprotoField {
  int tag = 0;

  // A field of another kind throws.
  int64_t Integer() const;
  bool Boolean() const { return Integer() != 0; }
  std::string Text() const { return std::string(engine::AsText(Data())); }
  template <class T>
  Ref<T> Struct() const;

  std::vector<int64_t> Integers() const;
  std::vector<std::string> Texts() const;
  template <class T>
  std::vector<Ref<T>> Structs() const;

  int small = 0;           // a small number stands in the field itself
  bool hasData = false;    // all else behind the fields
  engine::BytesView data;  // lives as long as the bytes that were read

 private:
  engine::BytesView Data() const;
  std::vector<engine::BytesView> Chunks() const;
};

class SprotoFields {
 public:
  explicit SprotoFields(engine::BytesView bytes);

  auto begin() const { return fields_.begin(); }
  auto end() const { return fields_.end(); }
  std::size_t Size() const { return size_; }  // the bytes that the value took

 private:
  std::vector<SprotoField> fields_;
  std::size_t size_ = 0;
};

template <class T>
Ref<T> SprotoField::Struct() const {
  const Ref<T> value = Make<T>();
  value->Decode(SprotoFields(Data()));
  return value;
}

template <class T>
std::vector<Ref<T>> SprotoField::Structs() const {
  std::vector<Ref<T>> values;
  for (const engine::BytesView chunk : Chunks()) {
    values.push_back(Make<T>());
    values.back()->Decode(SprotoFields(chunk));
  }
  return values;
}

// Groups of 8 bytes, each behind a byte that tells which of them are not zero. The unpacked bytes
// may end in up to 7 more zeros.
engine::Bytes SprotoPack(engine::BytesView bytes);
engine::Bytes SprotoUnpack(engine::BytesView packed);
