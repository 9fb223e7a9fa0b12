#pragma once

// Checks that no mission has missed an action of the player, or counted too much. Creates each mission again from its
// record, as the next login would, and fails if that changes its progress.
void ExpectMissionsCountedRight();
