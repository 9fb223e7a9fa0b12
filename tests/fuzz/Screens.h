#pragma once

class TribeInst;

// Asks the model what the screens ask of it, and does some of what players do there.
void LookAt(TribeInst& tribe);
