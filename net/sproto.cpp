/*
 * Writes values as a count of 16-bit entries, the entries, and then the data that does not fit
 * into them, and reads them back in the same layout. The writer gathers entries and data apart and
 * joins them in Encoded, which also serves nested values. The reader walks the entries once and
 * hands out views into the bytes it was given. Packing is a separate pass over finished bytes that
 * knows nothing of fields.
 */
#include "net/sproto.h"

#include <algorithm>
#include <array>
#include <limits>

using engine::ByteOrder;
using engine::Bytes;
using engine::BytesToInt;
using engine::BytesView;
using engine::IntToBytes;

namespace {

constexpr ByteOrder kOrder = ByteOrder::LittleEndian;
constexpr std::size_t kGroup = 8;

void Append(Bytes& to, BytesView bytes) { to.insert(to.end(), bytes.begin(), bytes.end()); }

// Takes the first bytes off what is left to read.
BytesView Take(BytesView& from, std::size_t count) {
  // Lengths come from the bytes themselves, so each one is checked here before anything is cut
  // off.
  if (count > from.size()) throw SprotoError("a value ends too early");
  const BytesView taken = from.first(count);
  from = from.subspan(count);
  return taken;
}

template <class Int>
Int TakeInt(BytesView& from) {
  return BytesToInt<Int>(Take(from, sizeof(Int)), kOrder);
}

// The view goes by reference, so Take sees it already moved past the four bytes of the length.
BytesView TakeChunk(BytesView& from) { return Take(from, TakeInt<std::uint32_t>(from)); }

// True if the value survives the way through 32 signed bits, negative ones included.
bool IsShort(int64_t value) { return value == static_cast<std::int32_t>(value); }

}  // namespace

// ---- writing ----

Bytes SprotoWriter::Encoded(const SprotoType& value) {
  SprotoWriter writer;
  value.Encode(writer);
  // The count takes in the entries for skipped tags too. A value with nothing but Integer(0, 5)
  // becomes 01 00 0C 00: one entry, 2 * (5 + 1) = 12, and no data.
  Bytes bytes = IntToBytes(static_cast<std::uint16_t>(writer.entries_.size()), kOrder);
  for (const std::uint16_t entry : writer.entries_) Append(bytes, IntToBytes(entry, kOrder));
  Append(bytes, writer.data_);
  return bytes;
}

void SprotoWriter::AddChunk(Bytes& to, BytesView bytes) {
  Append(to, IntToBytes(static_cast<std::uint32_t>(bytes.size()), kOrder));
  Append(to, bytes);
}

// An odd entry stands for the tags that are left out before the next one.
void SprotoWriter::Entry(int tag, int entry) {
  if (tag < nextTag_) throw std::logic_error("sproto fields go in the order of their tags");
  // With nextTag_ 1 and tag 3 two tags are left out: 2 * 2 - 1 = 3, which the reader turns back
  // into (3 + 1) / 2 = 2.
  if (tag > nextTag_) entries_.push_back(static_cast<std::uint16_t>(2 * (tag - nextTag_) - 1));
  entries_.push_back(static_cast<std::uint16_t>(entry));
  nextTag_ = tag + 1;
}

void SprotoWriter::Data(int tag, BytesView bytes) {
  // Entry 0 sends the reader to the next chunk of data. Chunks carry no tag, so they must be added
  // in the order of their entries.
  Entry(tag, 0);
  AddChunk(data_, bytes);
}

void SprotoWriter::Integer(int tag, int64_t value) {
  // 65535 / 2 - 1 = 32766, whose entry is 65534, the largest even one. Adding 1 before doubling
  // gives the value 0 the entry 2 and keeps 0 free for data.
  constexpr int64_t mostSmall = std::numeric_limits<std::uint16_t>::max() / 2 - 1;
  if (value >= 0 && value <= mostSmall) {
    Entry(tag, 2 * (static_cast<int>(value) + 1));
  } else if (IsShort(value)) {
    Data(tag, IntToBytes(static_cast<std::int32_t>(value), kOrder));
  } else {
    Data(tag, IntToBytes(value, kOrder));
  }
}

void SprotoWriter::Text(int tag, std::string_view text) { Data(tag, engine::AsBytes(text)); }

void SprotoWriter::Struct(int tag, const SprotoType& value) { Data(tag, Encoded(value)); }

// The size of a number stands in front of them all.
void SprotoWriter::Integers(int tag, const std::vector<int64_t>& values) {
  // One value beyond 32 bits makes all of them take eight bytes, since the list has a single size.
  // An empty list has no size byte either.
  const bool areShort = std::ranges::all_of(values, IsShort);
  Bytes list;
  if (!values.empty()) list.push_back(areShort ? sizeof(std::int32_t) : sizeof(int64_t));
  for (const int64_t value : values) {
    Append(list, areShort ? IntToBytes(static_cast<std::int32_t>(value), kOrder)
                          : IntToBytes(value, kOrder));
  }
  Data(tag, list);
}

void SprotoWriter::Texts(int tag, const std::vector<std::string>& texts) {
  Bytes list;
  for (const std::string& text : texts) AddChunk(list, engine::AsBytes(text));
  Data(tag, list);
}

// ---- reading ----

SprotoFields::SprotoFields(BytesView bytes) {
  BytesView rest = bytes;
  const auto count = TakeInt<std::uint16_t>(rest);
  // Cuts the entries off, so that rest now stands at the first chunk of data.
  BytesView entries = Take(rest, count * sizeof(std::uint16_t));
  int tag = 0;
  while (!entries.empty()) {
    const int entry = TakeInt<std::uint16_t>(entries);
    if (entry % 2 == 1) {
      tag += (entry + 1) / 2;
      continue;
    }
    // An entry of 12 gives 12 / 2 - 1 = 5. For entry 0 small comes out as -1, which Integer() does
    // not look at when there is data.
    SprotoField field{.tag = tag++, .small = entry / 2 - 1, .hasData = entry == 0};
    if (field.hasData) field.data = TakeChunk(rest);
    fields_.push_back(field);
  }
  // Bytes behind the value are left alone, and the size tells a caller where they begin.
  size_ = bytes.size() - rest.size();
}

BytesView SprotoField::Data() const {
  if (!hasData) throw SprotoError("a number where something else is wanted");
  return data;
}

int64_t SprotoField::Integer() const {
  if (!hasData) return small;
  if (data.size() == sizeof(std::int32_t)) return BytesToInt<std::int32_t>(data, kOrder);
  if (data.size() == sizeof(int64_t)) return BytesToInt<int64_t>(data, kOrder);
  throw SprotoError("a number of " + std::to_string(data.size()) + " bytes");
}

std::vector<int64_t> SprotoField::Integers() const {
  BytesView rest = Data();
  std::vector<int64_t> values;
  if (rest.empty()) return values;
  const std::size_t size = Take(rest, 1).front();
  while (!rest.empty()) {
    // A size of 0 would take nothing and never end the loop. Taken as 1 it makes Integer() throw,
    // as does any size but 4 and 8.
    const SprotoField item{.hasData = true, .data = Take(rest, std::max<std::size_t>(size, 1))};
    values.push_back(item.Integer());
  }
  return values;
}

std::vector<std::string> SprotoField::Texts() const {
  std::vector<std::string> texts;
  for (const BytesView chunk : Chunks()) texts.emplace_back(engine::AsText(chunk));
  return texts;
}

std::vector<BytesView> SprotoField::Chunks() const {
  std::vector<BytesView> chunks;
  for (BytesView rest = Data(); !rest.empty();) chunks.push_back(TakeChunk(rest));
  return chunks;
}

// ---- zeros ----

namespace {

constexpr std::uint8_t kRaw = 0xFF;  // what follows are whole groups, as they are
constexpr std::size_t kMostRawGroups = 256;

using GroupBytes = std::array<std::uint8_t, kGroup>;

// The next bytes, with zeros where they end.
GroupBytes GroupAt(BytesView bytes, std::size_t at) {
  GroupBytes group{};
  std::ranges::copy(bytes.subspan(at, std::min(kGroup, bytes.size() - at)), group.begin());
  return group;
}

// A run of raw groups begins with a full one. Going on over a zero or two is shorter than a new
// group.
std::size_t RawGroups(BytesView bytes, std::size_t at) {
  std::size_t groups = 0;
  // At most 256 groups, because the run's length is stored less one in a single byte. The last
  // group may reach past the end and is then filled with zeros.
  for (; at < bytes.size() && groups < kMostRawGroups; at += kGroup, ++groups) {
    const auto zeros = std::ranges::count(GroupAt(bytes, at), 0);
    if (zeros > (groups == 0 ? 0 : 2)) break;
  }
  return groups;
}

}  // namespace

Bytes SprotoPack(BytesView bytes) {
  Bytes packed;
  for (std::size_t at = 0; at < bytes.size();) {
    // A group without zeros always goes this way, so the mask written below never equals kRaw.
    if (const std::size_t groups = RawGroups(bytes, at)) {
      packed.push_back(kRaw);
      packed.push_back(static_cast<std::uint8_t>(groups - 1));
      for (const std::size_t end = at + groups * kGroup; at < end; at += kGroup) {
        Append(packed, GroupAt(bytes, at));
      }
      continue;
    }
    const GroupBytes group = GroupAt(bytes, at);
    const std::size_t mask = packed.size();
    packed.push_back(0);
    for (std::size_t i = 0; i < kGroup; ++i) {
      if (group[i] == 0) continue;
      // Bit i stands for byte i: the group 5 0 0 7 0 0 0 0 gives the mask 1 + 8 = 9 and is packed
      // as 9 5 7.
      packed[mask] |= static_cast<std::uint8_t>(1 << i);
      packed.push_back(group[i]);
    }
    at += kGroup;
  }
  return packed;
}

Bytes SprotoUnpack(BytesView packed) {
  Bytes bytes;
  while (!packed.empty()) {
    const std::uint8_t mask = Take(packed, 1).front();
    if (mask == kRaw) {
      // A stored 0 means one group and 255 means 256, hence the sum in a type wider than a byte.
      const std::size_t groups = Take(packed, 1).front() + std::size_t{1};
      Append(bytes, Take(packed, groups * kGroup));
      continue;
    }
    for (std::size_t i = 0; i < kGroup; ++i) {
      bytes.push_back(mask >> i & 1 ? Take(packed, 1).front() : 0);
    }
  }
  return bytes;
}
