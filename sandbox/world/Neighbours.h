#pragma once

class ActivityInst;
class CombatInst;
class TribeInst;

// What the neighbours do by themselves, so that a lone player has company.

// The guided road is over, and so is the day on which the tribe was founded. Who still learns is left in peace.
bool IsSettled(const TribeInst& tribe);

// One of the two neighbours who are the most like it, and rather the weaker.
const TribeInst& DrawRival(const TribeInst& tribe);
// An attack that is over, and that its player has not looked at yet. Without a duration it was for an island.
CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost);
// Only while its player has been away for some hours: about every third night of who comes back daily. They come with
// as many as would take a usual village without watchtowers, and with more each time that they were beaten back.
void SufferAttack(TribeInst& tribe);

// One of its friends among them rouses a boss each day: the new hunt, if it begins now.
ActivityInst* KeepFriendsHunting(const TribeInst& tribe);
// Each has been here within the last hours, and the strangers within a day.
void LetNeighboursLookIn();
// Each day some tribes earn something that is worth telling.
void KeepNeighboursInTheNews();
// With warriors in each formation, and a boss on their pedestals.
void GuardNeighbours();
// With a stock and experience that befit their grades.
void EndowNeighbours();
