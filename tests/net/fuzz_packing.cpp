/*
 * Drives one packing with arbitrary bytes. FuzzPacking registers types whose fields are of many
 * kinds, so that the input can reach the decoders for JSON fields and for sproto tags, and then
 * hands the bytes to Unpack piece by piece. An input that breaks the stream ends the run quietly;
 * any other exception goes on to the caller.
 */
#include "tests/net/fuzz_packing.h"

#include <algorithm>

#include "engine/core/register.h"
#include "net/net_message.h"
#include "net/net_packing_sproto.h"

namespace {

// Messages with fields of every kind.
class FuzzItem : public Object {
 public:
  std::string id;
  int64_t count = 0;
};
class FuzzReply : public PJsonRet {
 public:
  bool flag = false;
  double number = 0;
  std::vector<std::string> texts;
  std::vector<Ref<FuzzItem>> items;
  engine::TextMap<int32_t> counts;
  Value any;
};
const auto item = engine::Register<FuzzItem>("FuzzItem").Fields<&FuzzItem::id, &FuzzItem::count>();
const auto reply = engine::Register<FuzzReply, NetMessage>("FuzzReply")
                       .Fields<&FuzzReply::flag, &FuzzReply::number, &FuzzReply::texts,
                               &FuzzReply::items, &FuzzReply::counts, &FuzzReply::any>();

class FuzzBody : public SprotoType {
 public:
  void Encode(SprotoWriter&) const override {}
  // Tags 0 to 5 each lead to a different reader. The values are dropped, since reading them is the
  // whole trial.
  void Decode(const SprotoFields& from) override {
    for (const SprotoField& field : from) {
      if (field.tag == 0) field.Integer();
      if (field.tag == 1) field.Text();
      if (field.tag == 2) field.Integers();
      if (field.tag == 3) field.Texts();
      if (field.tag == 4) field.Struct<SprotoPackageHeader>();
      if (field.tag == 5) field.Structs<SprotoPackageHeader>();
    }
  }
};
struct FuzzExchange {
  using Request = FuzzBody;
  using Response = FuzzBody;
};

}  // namespace

void FuzzPacking(std::string_view name, engine::BytesView input) {
  NetPacking& packing = *NetPackingFactory::Create(name);
  packing.Register("1", *engine::TypeInfo::Of<FuzzReply>());
  const Ref<Object> listener = Make<Object>();
  packing.AddHandler({listener, [](const Args&) {}});
  NetPackingSproto::protocol = std::make_unique<SprotoProtocol>();
  NetPackingSproto::protocol->Add<FuzzExchange>(1);
  NetPackingSproto::Instance().AddSession(1, 2, {});

  if (input.empty()) return;
  // With a first byte of 3 and seven bytes behind it, the pieces are 3, 3 and 1 long. For 0 the
  // piece is one longer than what is left, which min cuts down.
  const std::size_t piece = input.front() ? input.front() : input.size();
  input = input.subspan(1);
  // Keeps an unfinished message from one piece to the next, so it has to live outside the loop.
  NetInbox inbox;
  try {
    while (!input.empty()) {
      const std::size_t count = std::min(piece, input.size());
      packing.Unpack(inbox, input.first(count));
      input = input.subspan(count);
    }
  } catch (const BrokenStream&) {  // the connection would end here
  }
  NetPackingSproto::protocol = nullptr;
}
