// Things that come to the player from outside his life: by letter, from the diamond shop, for a
// code. When nobody lives just then, they wait for the next game, also while the program is closed.
#pragma once

#include <string>

#include "framework/core/types.h"
#include "framework/data/count_list.h"

namespace Deliveries {

// What of a list exists, in numbers that somebody can mean.
CountList Sound(const CountList& things);
// The account's things, as the server lists them. What is new goes to the character too.
void SetAccountItems(const std::string& items);

void Give(const CountList& things);
void Import(const CountList& things);  // counts for what may come in only so many times
void Save();                           // whoever has brought something calls it once, at the end

// Letters whose things were asked for. The server hands them over once, but its answer may be lost:
// then the next list of letters tells that they are on their way.
void Expect(const std::string& letterId, const CountList& things);
void ForgetLetter();  // the last one was refused: another device has logged in, and may take it
bool Arrive(const std::string& letterId);  // whether it brought something that somebody expects

// The same for what was bought with diamonds. Who isn't answered may press again, so there can be
// several; the next login tells by what the account has paid which of them were sold.
// What lasts for ever is sold once: false when he has it already, or when it may be on its way.
bool ExpectGoods(const std::string& productId);
bool Awaits(const std::string& productId);
bool AwaitsGoods();
void ForgetGoods(const std::string& productId);  // its answer has come
void BringSold(int32_t paid);
void HandOver(const std::string& productId);

void OnGameStart();  // brings what has waited

}  // namespace Deliveries
