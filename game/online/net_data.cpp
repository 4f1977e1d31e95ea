/*
 * Registers the records and replies of the server by name with their fields, and turns the answers
 * into events. A checked reply enters through Handle, which looks for a lost login first and then
 * goes on to Done or Refused. The arena list is made fit to show before its event goes out, so
 * listeners need not do it again.
 */
#include "game/online/net_data.h"

#include "engine/core/register.h"
#include "framework/core/app_util.h"
#include "game/core/screen.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/others_text.h"

namespace {

const auto rankData =
    engine::Register<RankData>("RankData")
        .Fields<&RankData::rid, &RankData::score, &RankData::name, &RankData::icon>();
const auto pvpData = engine::Register<PvpData>("PvpData")
                         .Fields<&PvpData::rid, &PvpData::score, &PvpData::name, &PvpData::icon,
                                 &PvpData::rank, &PvpData::power>();
const auto emailData =
    engine::Register<EmailData>("EmailData")
        .Fields<&EmailData::from, &EmailData::to, &EmailData::subject, &EmailData::text,
                &EmailData::attach, &EmailData::id, &EmailData::createTime, &EmailData::expireTime,
                &EmailData::got, &EmailData::type>();

const auto pvpGetList = engine::Register<SPvpGetList, PJsonRet>("SPvpGetList")
                            .Fields<&SPvpGetList::arr, &SPvpGetList::my, &SPvpGetList::session,
                                    &SPvpGetList::times, &SPvpGetList::formation>();
const auto pvpFightStart = engine::Register<SPvpFightStart, PJsonRet>("SPvpFightStart")
                               .Fields<&SPvpFightStart::formation, &SPvpFightStart::other>();
const auto pvpFightEnd =
    engine::Register<SPvpFightEnd, PJsonRet>("SPvpFightEnd")
        .Fields<&SPvpFightEnd::other, &SPvpFightEnd::item, &SPvpFightEnd::up>();

}  // namespace

// ---- letters ----

CountList EmailData::BonusItems() const { return ParseCountList(engine::text::Join(attach, ";")); }

// Nothing is expected of a request that never leaves.
void EmailData::Get() {
  // The lambda holds the letter by Ref, so it still exists when the answer about the connection
  // comes. Expect stands before ReadMail, so the things are announced before the request for them
  // goes out.
  NetApi::Reach([letter = Ref(this)](bool isThere) {
    if (!isThere) return;
    Deliveries::Expect(letter->id, letter->BonusItems());
    NetApi::ReadMail(letter->id);
  });
}

void EmailData::Remove() { NetApi::RemoveMail(id); }

// ---- replies ----

void CheckedReply::Handle() {
  // The player has been told of the lost login by then, so neither Done nor Refused may follow.
  if (NetApi::CheckTokenError(*this)) return;
  code == 0 ? Done() : Refused();
}

// The reason is put into the text of the refusal: a refused arena list shows text 3900 with the
// ErrorText of its code.
void CheckedReply::Refused() { Screen::Tip(refusal_, {NetApi::ErrorText(code)}); }

void SPvpGetList::Done() {
  // Has to come before the loop, which dereferences each entry: it drops the null ones, then cuts
  // the rest to 200.
  KeepFirst(arr);
  for (const Ref<PvpData>& other : arr) {
    other->name = OthersText::Name(other->name);
    other->icon = OthersText::Face(other->icon);
  }
  AppUtil::EmitEvent(NetApi::EVENT_PVP_LIST, {this});
}

void SPvpFightStart::Done() { AppUtil::EmitEvent(NetApi::EVENT_PVP_FIGHT_START, {this}); }
void SPvpFightEnd::Done() { AppUtil::EmitEvent(NetApi::EVENT_PVP_FIGHT_END, {this}); }
