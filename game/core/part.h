// A record is a small core and its parts. A part holds some of the record's state, is the only one
// to change it, and has a header of its own:
//
//   class Role : public Thing {
//    public:
//     Own<RoleTeam> team;  // role.cpp: Role::Role() : team(*this), ...
//   };
//   role.team->Leave();
//
// A constant record has constant parts.
#pragma once

#include <memory>
#include <utility>
#include <vector>

class Saved;

class Part {
 public:
  Part() = default;
  Part(const Part&) = delete;
  virtual ~Part() = default;

  virtual void Fields(Saved& saved) {}  // all that is saved, see saved.h
  virtual void Init() {}                // a new record: the fields are as its row says
};

class HasParts {
 public:
  Part& AddPart(std::unique_ptr<Part> part) { return *parts_.emplace_back(std::move(part)); }

 protected:
  std::vector<std::unique_ptr<Part>> parts_;  // in the order of the header
};

template <class P>
class Own {
 public:
  template <class Owner, class... More>
  explicit Own(Owner& owner, More&&... more)
      : part_(static_cast<P*>(
            &owner.AddPart(std::make_unique<P>(owner, std::forward<More>(more)...)))) {}
  Own(const Own&) = delete;

  P* operator->() { return part_; }
  const P* operator->() const { return part_; }
  P& operator*() { return *part_; }
  const P& operator*() const { return *part_; }

 private:
  P* part_;
};
