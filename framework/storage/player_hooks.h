// What the player's data asks of the rooms above the framework. Each of them fills in its group
// when it starts:
//
//   DataSystem::hooks.server.isConnected = [] { return App::Net()->tcp->IsConnected(); };
//
// What nobody has filled in does nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/core/types.h"

struct PlayerHooks {
  template <class Signature>
  using Hook = engine::Delegate<Signature>;

  // The running game. All of it copes with there being none.
  struct Game {
    // Gives "5006-20;7-1" to the player's character, on a page of the event log.
    Hook<void(const std::string& things)> giveThings;
    Hook<void(int32_t money)> importMoney;      // gives it and writes it into the life story
    Hook<std::optional<int64_t>()> levelScore;  // while a level is being played
    // As texts, for error reports; they throw when no game runs.
    Hook<std::string()> savedRecord;
    Hook<std::string()> runningRecord;
  } game;

  // The new player's guide.
  struct Guide {
    Hook<void()> init;
    Hook<void(int32_t step)> start;
    Hook<void(int32_t step)> end;
  } guide;

  struct Windows {
    Hook<void(bool show)> showLoading;  // the waiting window, in front of nearly all others
    Hook<void(const std::string& text)> showTip;
    Hook<void(const std::string& text)> tell;  // until the player has read it
    // Asks with two buttons, above everything, until one is chosen.
    Hook<void(const std::string& text, const VoidCallback& onOk)> ask;
    Hook<void()> requireLogin;
  } windows;

  // The game's server. Its events "connecting", "connected", "closed" and "__msg" come from the
  // system named NetSystem.
  struct Server {
    Hook<bool()> isConnected;
    Hook<std::string()> host;
    Hook<int32_t()> port;
  } server;

  // Adverts and leaderboards.
  struct Vendors {
    Hook<void()> showInterAd;
    Hook<void(int64_t score, const std::string& board)> reportScore;
  } vendors;
};
