#pragma once

class TribeInst;

// Calls many functions of the model for a tribe and most of its records. Ignores the results: a fuzz test only wants to
// know whether records with damaged values cause a crash.
void UseTribe(TribeInst& tribe);
