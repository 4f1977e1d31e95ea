// Makes a listener out of a system's member function, or of a free one.
#pragma once

#include "framework/core/hears.h"
#include "game/core/game_system.h"

struct Reaction {
  const char* event;
  void (*hear)(const Args& args);
};

template <class System, class... T>
void React(void (System::*method)(T...), const Args& args) {
  System* system = GameSystem::Find<System>();  // null: no game runs
  if (system) Tell<T...>(std::bind_front(method, system), args);
}
template <class... T>
void React(void (*function)(T...), const Args& args) {
  Tell<T...>(function, args);
}

template <auto Listener>
void Hear(const Args& args) {
  React(Listener, args);
}
