#pragma once

class RecordReader;
class RecordWriter;
class TribeInst;

// The short form of a tribe, which lists of tribes carry: who it is, its grades and its rank.
TribeInst* ReadTribeSummary(RecordReader& reader, int id);
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe);

// The full form with empty lists and without total data, which leaves all records of the tribe as they are.
void WriteBareTribe(RecordWriter& writer, TribeInst& tribe);
