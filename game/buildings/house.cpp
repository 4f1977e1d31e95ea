/*
 * Moves people in and out of a place once a round, by pay, fund and room. The pay rate and the
 * fund are kept as text in the first and second parameter. Work takes newcomers in first, so the
 * two steps that drive people out start from the raised head count. Differences in pay are turned
 * into people by dividing money by PlaceRules::MoneyRate.
 */
#include "game/buildings/house.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "game/roles/role.h"
#include "game/roles/role_stock.h"

// ---- pay ----

float House::Rate() const {
  return Param1().empty() ? PlaceRules::StandardRate() : ValueConvert::ToFloat(Param1());
}

void House::SetRate(float rate) {
  // Setting the usual rate on an untouched house writes nothing, so the parameter stays empty and
  // the house keeps following the standard.
  if (rate != Rate()) SetParam1(engine::GeneralText(rate));
}

int32_t House::ValueAtRate(float rate) const {
  const Role* self = FindOwner();
  if (!self) return 0;
  return engine::Truncate(static_cast<float>(self->Power()) * rate *
                          static_cast<float>(self->Count()));
}

int32_t House::Fund() const { return ValueConvert::ToInt(Param2()); }

void House::SetFund(int32_t fund) {
  if (fund != Fund()) SetParam2(std::to_string(fund));
}

int32_t House::CountForValue(int64_t money) {
  return engine::Floor(static_cast<float>(std::abs(money)) / PlaceRules::MoneyRate());
}

int32_t House::LeaveCount(float rate) const {
  const int64_t above = int64_t{ValueAtRate(rate)} - ValueAtRate(PlaceRules::StandardRate());
  // Rounded up, so a small shortfall still costs somebody: 250 too little at a money rate of 100
  // makes 3 leave.
  return above >= 0 ? 0
                    : engine::Ceil(static_cast<float>(std::abs(above)) / PlaceRules::MoneyRate());
}

// ---- a round ----

void House::Work(Place& place) {
  if (FundCount() > 0) TakeIn(place);
  LetGo(place);
  ThinOut(place);
}

void House::TakeIn(Place& place) {
  if (place.self->GetRole().money->Count() < Fund()) return News::Bad(3844, {}, Name());
  const float usual = PlaceRules::StandardRate();
  // Pay shifts the odds by one hundredth at most: a rate 10 percent above the usual still gives
  // 1.01.
  const float around = 1 + std::clamp((Rate() - usual) / usual, -0.01f, 0.01f);
  // The first argument is the width, the second the start. At the usual rate, a fund for 100
  // people brings 85 to 115.
  const int32_t want = engine::Truncate(static_cast<float>(FundCount()) *
                                        AppUtil::RandomFromF(0.3f, around - 0.15f));
  const int32_t people = place.people->Count();
  // The inner max keeps the upper bound from going below 0 in an overcrowded house, which
  // std::clamp doesn't allow.
  const int32_t come = std::clamp(want, 0, std::max(TotalN() - people, 0));
  if (come < 1) {
    return want > 0 ? News::Bad(3737, {want}, Name()) : News::Bad(3738, {}, Name());
  }
  News::Good(3736, {come, GameText::BigNumber(-int64_t{Fund()}, 1, true)}, Name());
  place.people->SetCount(people + come);
  // The whole fund is spent even if there was room for just a part of those it attracted; when
  // nobody comes, it is kept.
  place.self->SpendMoney(Fund());
}

void House::LetGo(Place& place) {
  const auto leaving = static_cast<float>(LeaveCountNow());
  if (leaving < 1) return;
  const int32_t least = engine::Truncate(leaving * 0.8f);
  const int32_t most = engine::Truncate(leaving * 1.3f);
  // For 10 who would leave, 8 to 13 go, but no more than live there. For 1 the lower end is 0, so
  // it can happen that nobody goes.
  const int32_t go =
      std::min(AppUtil::RandomFrom(engine::Saturate(int64_t{most} - least + 1), least),
               place.people->Count());
  if (go < 1) return News::Bad(3858, {}, Name());
  News::Bad(3857, {go}, Name());
  place.people->SetCount(place.people->Count() - go);
}

void House::ThinOut(Place& place) {
  const int32_t people = place.people->Count();
  if (people <= TotalN()) return;
  // Between 8 and 12 percent of all people go, not of the surplus: 100 in room for 95 can end up
  // at 92. Very small numbers round down to no loss.
  const int32_t loss =
      engine::Truncate(static_cast<float>(people) * AppUtil::RandomFromF(0.04f, 0.08f));
  if (loss < 1) return;
  News::Bad(4071, {GameText::BigNumber(loss, 1)}, Name());
  place.people->SetCount(people - loss);
}
