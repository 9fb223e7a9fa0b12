#pragma once

class Button;
class MissionBase;
class UIChallengeBoard;

// Functions for missions about the arena: they find the button on the arena's board at which the guide hand has to
// point next.
namespace ArenaGuide {

// Whether the mission guides the player now, and also points at buttons on the arena's board. Some missions guide the
// player only as far as the arena.
bool IsLedBy(const MissionBase& mission);
// The first free position for one of the player's warriors on the board, or null.
Button* NextSeat(const UIChallengeBoard& board);
// The button that attacks the weakest opponent. Null as long as a position for a warrior is free.
Button* WeakestOpponent(const UIChallengeBoard& board);

}  // namespace ArenaGuide
