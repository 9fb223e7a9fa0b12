#pragma once

class Button;
class MissionBase;
class UIChallengeBoard;

// Functions for missions about the arena: they find the button on the arena's board at which the guide hand has to
// point next.
namespace ArenaGuide {

// Whether the mission now guides the player on the arena's board. Some missions only guide him to the arena.
bool IsLedBy(const MissionBase& mission);
// The button of the board's first free slot for a warrior, or null if there is no free slot.
Button* NextSeat(const UIChallengeBoard& board);
// The button that attacks the weakest opponent, or null.
Button* WeakestOpponent(const UIChallengeBoard& board);

}  // namespace ArenaGuide
