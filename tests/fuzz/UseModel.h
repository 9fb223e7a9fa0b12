#pragma once

class TribeInst;

// Calls the functions of the model that panels call, for the tribe and all its records. Ignores the results: a fuzz
// test only wants to know whether records with damaged values cause a crash.
void UseTribe(TribeInst& tribe);
