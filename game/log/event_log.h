// The log that tells the player what happens, line by line. What concerns him also opens a dialog,
// and what comes after it waits until that is closed. News (news.h) is the everyday way to write
// into it.
//
// Windows that show the log follow "eAddLog" and "eClearLog", or read Text().
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_script.h"
#include "framework/core/ref_counter.h"
#include "game/log/news.h"

class Chronicle;

class EventLog : public SingletonScript<EventLog> {
 public:
  EventLog();
  ~EventLog() override;

  static constexpr std::string_view eAddLog = "eAddLog";      // with the new lines
  static constexpr std::string_view eClearLog = "eClearLog";  // it begins anew

  struct Entry {
    EventLogKind kind = EventLogKind::Log;
    std::string text, title;
    // The dialog's buttons. A text of "" is the dialog's own; without a second text there is one.
    std::string yes = {};
    VoidCallback onYes = {};
    std::optional<std::string> no = {};
    VoidCallback onNo = {};
    // The answers of a Choice, and who hears the number of the chosen one.
    std::vector<std::string> options = {}, obstacles = {};  // as Screen::Choice has them
    engine::Delegate<void(int32_t option)> onChosen = {};

    bool isStory = false;   // of an event: what else comes of it is told with it
    bool isOthers = false;  // not the player's own doing: in italics. Set when it is added.
    bool IsAsking() const { return onYes || onNo || onChosen; }
  };
  static void Add(Entry entry);  // does nothing while there is no log
  static Entry* FindStory();     // the last one, while it waits to be printed

  // Both are counted: it takes as many calls to end them. Questions survive them, and are asked
  // afterwards.
  static void SetDisabled(bool disabled);  // what is told meanwhile is lost
  static bool IsDisabled() { return disabled_.IsActive(); }
  static void SetDlgDisabled(bool disabled);  // lines only, no dialogs
  static bool IsDlgDisabled() { return dialogsDisabled_.IsActive(); }

  static void Print();  // what was added, now rather than in the next frame

  static bool IsPlayerMode() { return !isOthers_; }
  static void SetPlayerMode(bool on) { isOthers_ = !on; }

  static std::string Colored(EventLogKind kind, const std::string& text);

  static void BeginRound();
  std::string Text(bool withNews = true) const;
  Chronicle& Told() { return *told_; }

  void Init() override;

 private:
  void UpdateLogic() override;
  void OnReset();

  void PrintNext();
  void PrintRest();
  void FlushPage();
  void Append(const std::vector<Entry>& entries);
  void Ask(const Entry& entry);
  void AskToChoose(const Entry& entry);
  VoidCallback ThenGoOn(const VoidCallback& answer);

  static inline RefCounter disabled_, dialogsDisabled_;
  static inline bool isOthers_ = false;

  std::deque<Entry> entries_;    // to be printed; the first one stays until it is done
  std::deque<Entry> questions_;  // printed, but to be asked once dialogs are allowed
  bool isAsking_ = false;        // a dialog of the log is open
  Ref<Chronicle> told_;

  RefCounter page_;  // brackets within brackets
  std::vector<Entry> pageEntries_;
};
