#pragma once

class Button;
class MissionBase;
class UIChallengeBoard;

// Where the hand goes on the challenge board.
namespace ArenaGuide {

bool IsLedBy(const MissionBase& mission);                // it guides now, and is one of those that lead so far
Button* NextSeat(const UIChallengeBoard& board);         // the first empty one of the line-up
Button* WeakestOpponent(const UIChallengeBoard& board);  // none while a seat is empty

}  // namespace ArenaGuide
