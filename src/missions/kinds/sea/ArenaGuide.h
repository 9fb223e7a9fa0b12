#pragma once

class Button;
class MissionBase;
class UIChallengeBoard;

// Where the guide hand points on the challenge board of the arena.
namespace ArenaGuide {

bool IsLedBy(const MissionBase& mission);         // whether this mission is guiding, and also guides on this board
Button* NextSeat(const UIChallengeBoard& board);  // the first empty seat of the player's line-up, or null
Button* WeakestOpponent(const UIChallengeBoard& board);  // null until all seats are taken

}  // namespace ArenaGuide
