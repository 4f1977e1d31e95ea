// What the interface binds to: an object with named values that tells when one of them changes.
#pragma once

#include <string_view>

#include "engine/core/convert.h"
#include "engine/core/type_info.h"
#include "framework/core/event_bus.h"

class IDataContext : public IEventSource {
 public:
  static constexpr std::string_view EVENT_DATA_CHANGE = "data.change";

  // The object that the context shows.
  virtual Value DATA() const = 0;
  virtual void SetDATA(const Value& value) = 0;

  // Tells that the value of a path has changed; listeners receive the path.
  virtual void PC(std::string_view path) = 0;
  virtual void ON_PC(const EventCallback& cb) = 0;
  virtual void OFF_PC(const EventCallback& cb) = 0;
  virtual void OnPropertyChanged(const Args& args) = 0;

  // Values by name. With `checkMember` a registered member of the object's class comes first: it is
  // read (a method is called) or written, and its setter tells of the change itself.
  virtual Value Get(std::string_view name, bool checkMember = false) const = 0;
  virtual void Set(std::string_view name, const Value& value, bool checkMember = false) = 0;

  // Converted to T, whose default stands for what can't be converted. Needs engine/core/register.h.
  template <class T>
  T GetAs(std::string_view name, bool checkMember = false) const {
    return engine::ValueTraits<T>::To(
        engine::ConvertTo(Get(name, checkMember), engine::ValueTypeOf<T>()));
  }
};

// The common body of all data contexts: events and values of their own. The deriving class is an
// Object too.
class DataContextBase : public IDataContext {
 public:
  using IDataContext::Get;

  void OnEvent(std::string_view name, const EventCallback& cb) override;
  void OffEvent(std::string_view name, const EventCallback& cb) override;
  void EmitEvent(std::string_view name, const Args& args = {}) override;
  bool IsOnEvent(std::string_view name) const override;

  Value DATA() const override { return data_; }
  void SetDATA(const Value& value) override { data_ = value; }
  void PC(std::string_view path) override;
  void ON_PC(const EventCallback& cb) override;
  void OFF_PC(const EventCallback& cb) override;
  void OnPropertyChanged(const Args& args) override {}
  Value Get(std::string_view name, bool checkMember = false) const override;
  void Set(std::string_view name, const Value& value, bool checkMember = false) override;

 protected:
  // Lets go of everything: contexts may hold each other.
  void ReleaseValues();

 private:
  const engine::Member* FindMember(std::string_view name) const;

  EventBus events_;
  Value data_;
  Ref<engine::Map> values_;  // made when first needed
};
