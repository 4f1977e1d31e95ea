/*
 * Keeps a high score for each mode in the protected preferences, reports it when "sdk_rank_report"
 * arrives, and spaces out adverts with one flag and a delayed call that sets it again.
 */
#include "framework/storage/base_data_system.h"

#include "engine/core/register.h"
#include "framework/core/hears.h"
#include "framework/storage/secure_prefs.h"

namespace {

const auto type = engine::Register<BaseDataSystem, SystemBase>("BaseDataSystem")
                      .Fields<&BaseDataSystem::interAdSec>()
                      .Methods<&BaseDataSystem::CanShowInterAd>();

}  // namespace

void BaseDataSystem::Init() {
  SystemBase::Init();
  Handle("sdk_rank_report", Hears(this, &BaseDataSystem::OnRankReport));
}

int64_t BaseDataSystem::GetScore(std::string_view mode) {
  return SecurePrefs::GetLong("score_" + std::string(mode));
}

void BaseDataSystem::SetScore(int64_t score, std::string_view mode) {
  SecurePrefs::SetLong("score_" + std::string(mode), score);
}

void BaseDataSystem::OnRankReport() {
  Log::Info("on rank report");
  for (const ModeConfig& mode : modes) {
    const int64_t score = GetScore(mode.name);
    const std::string reported = "last_score" + mode.name;
    // With 500 stored and 500 already reported, nothing is sent; a score below 1 is never sent.
    if (score < 1 || score == SecurePrefs::GetLong(reported)) continue;
    SecurePrefs::SetLong(reported, score);
    hooks.vendors.reportScore(score, mode.rank);
  }
}

void BaseDataSystem::ShowInterAd() {
  if (interAdAllowed_) {
    hooks.vendors.showInterAd();
    interAdAllowed_ = false;
  } else if (IsCallPending("CanShowInterAd")) {
    return;
  }
  // Reached after an advert, but also when the flag is down and no call is waiting: without a new
  // call it would stay down.
  CallLater("CanShowInterAd", interAdSec);
}
