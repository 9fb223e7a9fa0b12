#pragma once

// Fails for each goal that counts otherwise once all are made anew from their records, as the next login does: it has
// missed a deed, or counted one that was none.
void ExpectGoalsAsAfterLogin();
