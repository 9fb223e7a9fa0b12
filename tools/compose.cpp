// Generates the game's music from the notes at the end of this file, and writes it as sound files that can be looped:
//   compose FOLDER
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <numbers>
#include <random>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int Rate = 44100;
constexpr double Turn = 2 * std::numbers::pi;

// The index of the sample at this time.
std::size_t At(double seconds) { return static_cast<std::size_t>(std::lround(seconds * Rate)); }

// --- sound ---

// The samples of a piece. A note that lasts beyond the end continues at the beginning, so that the piece can be looped.
struct Loop {
  explicit Loop(double seconds) : Left(At(seconds)), Right(Left.size()) {}
  void Add(std::size_t at, double value, double side) {  // `side` is from -1 for left to 1 for right
    at %= Left.size();
    Left[at] += value * std::sqrt((1 - side) / 2);
    Right[at] += value * std::sqrt((1 + side) / 2);
  }
  std::vector<double> Left, Right;
};

struct Partial {  // one frequency of a tone: its pitch, or an overtone
  double Level = 0;
  double Fade = 1;  // 1 to fade as fast as the note, 2 to fade twice as fast
};

struct Instrument {
  std::vector<Partial> Partials;     // at the pitch of the note, twice the pitch, three times the pitch, and so on
  double Attack = 0.002, Decay = 1;  // in seconds. Decay is that of the key 69 (440 Hz); higher notes decay faster
  bool IsBlown = false;              // lasts for the length of its note, with a vibrato and the noise of breath
  double Side = 0;                   // from -1 for left to 1 for right
};

std::vector<Partial> StringPartials(int count, double softness, double fade = 0) {
  std::vector<Partial> partials;
  for (int i = 0; i < count; ++i) partials.push_back({std::pow(i + 1, -softness), 1 + fade * i});
  return partials;
}

std::mt19937 dice;  // always starts with the same seed, so that the result is always the same
double Random() { return std::uniform_real_distribution(-1.0, 1.0)(dice); }

// Adds a note. Small random differences in time and volume make it sound less mechanical.
void Play(Loop& loop, const Instrument& instrument, double start, double length, int key, double volume) {
  constexpr double Release = 0.12, VibratoSpeed = 5.2, VibratoDepth = 0.003, Highest = 15000;
  const double pitch = 440 * std::exp2((key - 69) / 12.0);
  const double decay = instrument.Decay * std::sqrt(440 / pitch);
  const double end = instrument.IsBlown ? length + Release : decay * 1.5;
  const double release = instrument.IsBlown ? Release : 0.05;
  std::vector<Partial> partials = instrument.Partials;
  partials.resize(std::min(partials.size(), static_cast<std::size_t>(Highest / pitch)));
  for (Partial& each : partials) each.Fade = instrument.IsBlown ? 1 : std::exp(-4.6 * each.Fade / decay / Rate);

  const std::size_t first = At(std::max(start + 0.004 * Random(), 0.0));
  volume *= 1 + 0.12 * Random();
  double phase = 0, breath = 0;
  for (std::size_t i = 0; i < At(end); ++i) {
    const double time = static_cast<double>(i) / Rate;
    double bend = 1, value = 0;
    if (instrument.IsBlown) {
      bend += VibratoDepth * std::min(time * 2, 1.0) * std::sin(Turn * VibratoSpeed * time);
      const double noise = Random();
      value = 0.03 * (noise - std::exchange(breath, noise));
    }
    phase += Turn * pitch * bend / Rate;
    double wave = std::sin(phase), before = 0;
    const double next = 2 * std::cos(phase);
    for (Partial& each : partials) {
      value += each.Level * wave;
      each.Level *= each.Fade;
      before = std::exchange(wave, next * wave - before);
    }
    const double loudness = std::min({time / instrument.Attack, (end - time) / release, 1.0});
    loop.Add(first + i, value * loudness * volume, instrument.Side);
  }
}

void PlayShaker(Loop& loop, double start, double volume) {
  double last = 0, before = 0;
  for (std::size_t i = 0; i < At(0.12); ++i) {
    const double time = static_cast<double>(i) / Rate, noise = Random();
    const double loudness = std::min(time / 0.012, 1.0) * std::exp(-time / 0.025);
    loop.Add(At(start) + i, (noise - 2 * last + before) * loudness * volume, 0.4);
    before = std::exchange(last, noise);
  }
}

void PlayDrum(Loop& loop, double start, double volume) {
  constexpr double Pitch = 95;
  double phase = 0, knock = 0;
  for (std::size_t i = 0; i < At(0.5); ++i) {
    const double time = static_cast<double>(i) / Rate;
    phase += Turn * Pitch * (1 + std::exp(-time * 40)) / Rate;
    knock += 0.3 * (Random() - knock);
    const double value = std::sin(phase) * std::exp(-time / 0.09) +
                         0.3 * std::sin(phase * 2.3) * std::exp(-time / 0.04) + 1.2 * knock * std::exp(-time / 0.012);
    loop.Add(At(start) + i, value * volume * std::min(time / 0.001, 1.0), -0.15);
  }
}

// Adds the echo of a room. Goes through the loop twice, so that the echo of its end is already there at its beginning.
void AddRoom(Loop& loop, double wet) {
  std::size_t wider = 0;
  for (std::vector<double>* channel : {&loop.Left, &loop.Right}) {
    const std::size_t length = channel->size();
    std::vector<double> echo(length);
    for (const std::size_t delay : {1557, 1617, 1491, 1422, 1277, 1356}) {
      std::vector<double> line(delay + wider);
      double soft = 0;
      for (std::size_t i = 0; i < 2 * length; ++i) {
        double& slot = line[i % line.size()];
        if (i >= length) echo[i - length] += slot;
        soft += 0.7 * (slot - soft);
        slot = (*channel)[i % length] + 0.84 * soft;
      }
    }
    for (const std::size_t delay : {556, 225}) {
      std::vector<double> line(delay + wider);
      const std::vector<double> source = echo;
      for (std::size_t i = 0; i < 2 * length; ++i) {
        double& slot = line[i % line.size()];
        const double out = slot - 0.5 * source[i % length];
        slot = source[i % length] + 0.5 * out;
        echo[i % length] = out;
      }
    }
    for (std::size_t i = 0; i < length; ++i) (*channel)[i] += wet / 6 * echo[i];
    wider = 23;
  }
}

// --- notes ---

// What an instrument plays: the melody of the piece, or a pattern that is repeated in each bar. Each digit of a pattern
// is a note of the bar's chord: 0 is its lowest note from the key Lowest upwards, 1 the next one, and so on. For a
// bass, 0 is the root of the chord.
struct Part {
  const Instrument& With;
  double Volume;
  std::string Pattern;  // "" to play the melody
  // Of a pattern: the lowest key (60 is the middle C). Of the melody: by how many keys it is raised.
  int Lowest = 0;
  int FirstBar = 1, LastBar = 99;
  bool IsBass = false;
};

struct Piece {
  std::string Name;
  double Tempo;                // beats per minute
  int Beats;                   // beats in a bar
  std::string Sharps, Chords;  // Sharps: the notes that the melody raises by a half-tone. Chords: one for each bar
  std::string Melody;          // for each half beat: a note with its octave, "-" to hold it, or "." for a rest
  std::vector<Part> Parts;
  std::string Shaker = "", Drum = "";  // the rhythm of each bar: "x" for a hit, "X" for a loud one
  double Volume, Room;
};

// The half-tones from C to the note.
int KeyOf(char letter) { return static_cast<int>(std::string("c d ef g a b").find(letter)); }

std::vector<int> NotesOf(std::string chord) {
  const int root = KeyOf(static_cast<char>(std::tolower(chord[0]))) + (chord.find('#') != chord.npos);
  return {root, root + (chord.back() == 'm' ? 3 : 4), root + 7};
}

// Returns a key whose note belongs to the chord. Skips `count` such keys, counted from `lowest` upwards.
int NoteAbove(const std::vector<int>& chord, int lowest, int count) {
  for (int key = lowest;; ++key) {
    const bool is_in = std::ranges::any_of(chord, [key](int note) { return (key - note) % 12 == 0; });
    if (is_in && count-- == 0) return key;
  }
}

std::vector<std::string> Words(const std::string& text) {
  std::istringstream in(text);
  return {std::istream_iterator<std::string>(in), {}};
}

void PlayMelody(Loop& loop, const Piece& piece, const Part& part) {
  const std::vector<std::string> steps = Words(piece.Melody);
  const double step = 30 / piece.Tempo;
  const std::size_t bar = std::size_t(piece.Beats) * 2;
  for (std::size_t i = std::size_t(part.FirstBar - 1) * bar;
       i < std::min(steps.size(), std::size_t(part.LastBar) * bar); ++i) {
    if (steps[i] == "-" || steps[i] == ".") continue;
    std::size_t end = i + 1;
    while (end < steps.size() && steps[end] == "-") ++end;
    const char letter = steps[i][0];
    const int key = KeyOf(letter) + (piece.Sharps.find(letter) != piece.Sharps.npos) + 12 * (steps[i][1] - '0' + 1);
    Play(loop, part.With, double(i) * step, double(end - i) * step, key + part.Lowest,
         part.Volume * (i % bar == 0 ? 1.15 : 1));
  }
}

void PlayPattern(Loop& loop, const Piece& piece, const Part& part) {
  const std::vector<std::string> chords = Words(piece.Chords);
  const double bar = 60 / piece.Tempo * piece.Beats, step = bar / double(part.Pattern.size());
  for (std::size_t i = std::size_t(part.FirstBar - 1); i < std::min(chords.size(), std::size_t(part.LastBar)); ++i) {
    const std::vector<int> chord = NotesOf(chords[i]);
    const int lowest = part.IsBass ? NoteAbove({chord[0]}, part.Lowest, 0) : part.Lowest;
    for (std::size_t at = 0; at < part.Pattern.size(); ++at) {
      if (!std::isdigit(part.Pattern[at])) continue;
      std::size_t end = at + 1;
      while (end < part.Pattern.size() && part.Pattern[end] == '-') ++end;
      Play(loop, part.With, double(i) * bar + double(at) * step, double(end - at) * step,
           NoteAbove(chord, lowest, part.Pattern[at] - '0'), part.Volume * (at == 0 ? 1.15 : 1));
    }
  }
}

// Plays the piece and writes it into the folder, as NAME.ogg.
void Write(const Piece& piece, const std::string& folder) {
  dice.seed(1);
  const std::size_t bars = Words(piece.Chords).size();
  const double bar = 60 / piece.Tempo * piece.Beats;
  Loop loop(bar * double(bars));
  for (const Part& each : piece.Parts) (each.Pattern.empty() ? PlayMelody : PlayPattern)(loop, piece, each);
  AddRoom(loop, piece.Room);
  const auto beat = [&](const std::string& pattern, const auto& play) {
    for (std::size_t i = 0; i < bars * pattern.size(); ++i) {
      const char what = pattern[i % pattern.size()];
      if (what != '.') play(double(i) * bar / double(pattern.size()), what == 'X' ? 1 : 0.5);
    }
  };
  beat(piece.Shaker, [&](double start, double volume) { PlayShaker(loop, start, 0.05 * volume); });
  beat(piece.Drum, [&](double start, double volume) { PlayDrum(loop, start, 0.5 * volume); });

  SF_INFO info{.samplerate = Rate, .channels = 2, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
  SNDFILE* file = sf_open((folder + "/" + piece.Name + ".ogg").c_str(), SFM_WRITE, &info);
  double quality = 0.15;
  sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  std::vector<float> samples;
  for (std::size_t i = 0; i < loop.Left.size(); ++i) {
    for (const double value : {loop.Left[i], loop.Right[i]}) samples.push_back(float(value * piece.Volume));
  }
  std::printf("%s: highest %.2f\n", piece.Name.c_str(), std::ranges::max(samples));
  constexpr sf_count_t Block = 4096;  // With larger blocks, the encoder would overflow its stack.
  for (sf_count_t at = 0; at < sf_count_t(loop.Left.size()); at += Block) {
    sf_writef_float(file, samples.data() + 2 * at, std::min(Block, sf_count_t(loop.Left.size()) - at));
  }
  sf_close(file);
}

// --- the pieces ---

const Instrument Bass{.Partials = StringPartials(7, 1.3, 0.6), .Attack = 0.006, .Decay = 1.1};
const Instrument LowStrings{.Partials = StringPartials(10, 1.4), .Attack = 0.25, .IsBlown = true, .Side = -0.7};
const Instrument HighStrings{.Partials = StringPartials(10, 1.4), .Attack = 0.25, .IsBlown = true, .Side = 0.7};
const Instrument Flute{
    .Partials = {{1}, {0.45}, {0.3}, {0.12}, {0.08}, {0.04}}, .Attack = 0.05, .IsBlown = true, .Side = 0.1};
const Instrument Horn{.Partials = StringPartials(12, 1.1), .Attack = 0.04, .IsBlown = true, .Side = -0.1};
const Instrument Lute{.Partials = StringPartials(16, 0.9, 0.35), .Decay = 1.6, .Side = 0.75};
const Instrument Harp{.Partials = StringPartials(12, 1.1, 0.3), .Decay = 3, .Side = -0.75};
const Instrument Marimba{
    .Partials = {{1}, {}, {}, {0.35, 3}, {}, {}, {}, {}, {}, {0.12, 8}}, .Decay = 1.2, .Side = -0.4};
const Instrument Bells{.Partials = {{1}, {0.25, 1.5}, {0.3, 2}, {}, {}, {0.1, 5}}, .Decay = 2.2, .Side = 0.6};

const Piece Pieces[] = {
    {.Name = "Daytime",
     .Tempo = 94,
     .Beats = 4,
     .Sharps = "fc",
     .Chords = "D G Bm A  D G A D  Bm F#m G D  Em G A A  D G Bm A  D G A D",
     .Melody = "f5 - - a5 - - f5 e5  d5 - - b4 - - d5 -   f5 - - d5 - - b4 d5  e5 - - - - - . . "
               "f5 - - a5 - - f5 e5  d5 - - b4 - - g4 b4  c5 - - e5 - - c5 e5  d5 - - - - - . . "
               "b5 - a5 f5 - - d5 -  a5 - - f5 - - c5 -   g5 - f5 d5 - - b4 -  a4 - d5 - f5 - - - "
               "g5 - - e5 - - b4 -   d5 - e5 - g5 - b5 -  a5 - - - g5 - e5 -   c5 - d5 - e5 - . . "
               "f5 - - a5 - - f5 e5  d5 - - b4 - d5 e5 g5 f5 - - d5 - - b4 d5  e5 - - a5 - - e5 - "
               "f5 - - a5 - - d6 -   b5 - - g5 - - d5 -   e5 - - c5 - - e5 -   d5 - - - - - . .",
     .Parts = {{Marimba, 0.30, "", 0, 1, 8},
               {Flute, 0.16, "", 0, 9, 24},
               {Marimba, 0.22, "", 0, 17, 24},
               {Bells, 0.05, "", 12, 5, 24},
               {Lute, 0.10, "0.2.1.2.3.2.1.2.", 57},
               {Harp, 0.06, "..3.....4.....3.", 62, 9},
               {LowStrings, 0.025, "0-------", 54},
               {HighStrings, 0.025, "1-------", 54},
               {Bass, 0.26, "0--0--2-", 38, 1, 99, true}},
     .Shaker = "x.xxX.xxx.xxX.xx",
     .Drum = "X.....x.x..x....",
     .Volume = 0.66,
     .Room = 0.18},
    {.Name = "Night",
     .Tempo = 66,
     .Beats = 4,
     .Sharps = "fc",
     .Chords = "Bm G D F#m  Bm Em G A  Bm G D A  Em G F#m F#m",
     .Melody = "f5 - - - d5 - - -  b4 - - - d5 - - -   a5 - - - f5 - e5 -  c5 - - - - - . . "
               "d5 - - - f5 - - -  g5 - - - e5 - b4 -  d5 - - - b4 - d5 -  e5 - - - - - . . "
               "b5 - - - f5 - - -  g5 - - - d5 - - -   f5 - - - a5 - f5 -  e5 - - - - - c5 - "
               "b4 - - - e5 - g5 - d5 - - - b4 - - -   c5 - - - a4 - c5 -  f4 - - - - - . .",
     .Parts = {{Flute, 0.13, "", 0},
               {Bells, 0.05, "", 12, 9},
               {Harp, 0.14, "01234321", 54},
               {Lute, 0.05, "....5.4.", 62},
               {LowStrings, 0.03, "0-------", 50},
               {HighStrings, 0.03, "1-------", 57},
               {Bass, 0.24, "0-------", 35, 1, 99, true}},
     .Volume = 0.69,
     .Room = 0.3},
    {.Name = "Map",
     .Tempo = 80,
     .Beats = 3,
     .Sharps = "f",
     .Chords = "G D Em C G D C G  Em Bm C G Em Bm C D  G D Em C G D C G",
     .Melody = "b4 - - d5 g5 -  f5 - - e5 d5 -  e5 - - g5 b5 -  g5 - - - e5 - "
               "d5 - - b4 d5 -  a4 - - d5 f5 -  g5 - e5 - c5 -  d5 - - - . . "
               "b5 - - - g5 -   f5 - - - d5 -   e5 - - g5 - e5  d5 - - - b4 - "
               "b5 - - - g5 b5  f5 - - - b5 -   c6 - - b5 g5 -  a5 - - - - . "
               "b4 - - d5 g5 -  f5 - - - a5 -   g5 - - e5 b4 -  c5 - - e5 g5 - "
               "b5 - - g5 d5 -  f5 - - d5 a4 -  g5 - e5 - c5 -  b4 - - - . .",
     .Parts = {{Flute, 0.16, "", 0},
               {Marimba, 0.22, "", 0, 9},
               {Bells, 0.05, "", 12, 17},
               {Lute, 0.12, "021323", 55},
               {Harp, 0.07, "..3.4.", 62},
               {LowStrings, 0.03, "0-----", 50},
               {HighStrings, 0.03, "1-----", 57},
               {Bass, 0.28, "0---2-", 38, 1, 99, true}},
     .Shaker = "x.x.X.x.X.xx",
     .Drum = "X.......x...",
     .Volume = 0.61,
     .Room = 0.22},
    {.Name = "Login",
     .Tempo = 76,
     .Beats = 4,
     .Sharps = "fc",
     .Chords = "D G Bm A  D G A D  Bm G D A  Em G A A",
     .Melody = "d5 - - - f5 - a5 -  b5 - - - g5 - - -   f5 - - - d5 - f5 -  e5 - - - - - . . "
               "d5 - - - f5 - a5 -  b5 - - - d6 - b5 -  a5 - - - e5 - c5 -  d5 - - - - - . . "
               "f5 - - d5 b4 - d5 - g5 - - d5 b4 - - -  a5 - - f5 d5 - f5 - e5 - - - c5 - - - "
               "e5 - - g5 b5 - g5 - d5 - - g5 b5 - d6 - c6 - - - a5 - - -   e5 - - - a4 - c5 -",
     .Parts = {{Flute, 0.16, "", 0},
               {Horn, 0.07, "", -12, 5},
               {Bells, 0.06, "", 12, 9},
               {Harp, 0.14, "0123432101234321", 54},
               {Lute, 0.07, "..3...4...3...5.", 62},
               {LowStrings, 0.035, "0-------", 50},
               {HighStrings, 0.035, "1-------", 57},
               {Bass, 0.28, "0-----2-", 38, 1, 99, true}},
     .Shaker = "..x...x...x...xx",
     .Drum = "X.........x.....",
     .Volume = 0.63,
     .Room = 0.25},
    {.Name = "Fight",
     .Tempo = 116,
     .Beats = 4,
     .Sharps = "fc",
     .Chords = "Bm Bm G A  Bm Bm G F#m  Em Em Bm Bm  G G A F#m  Bm Bm G A  Bm Bm G F#m",
     .Melody = "b4 - b4 d5 - - f5 -  e5 - d5 - b4 - . .  b4 - b4 d5 - - g5 -  e5 - - - c5 - a4 - "
               "b4 - b4 d5 - - f5 -  b5 - a5 - f5 - d5 - g5 - - d5 - - b4 -  f5 - - - c5 - . . "
               "g5 - - e5 - - b4 -   g5 - f5 - e5 - . .  f5 - - d5 - - b4 -  f5 - e5 - d5 - . . "
               "d5 - - g5 - - b5 -   b5 - a5 - g5 - d5 - e5 - - a5 - - c6 -  c6 - - - a5 - f5 - "
               "b4 - b4 d5 - - f5 -  e5 - d5 - b4 - . .  b4 - b4 d5 - - g5 -  e5 - - - c5 - a4 - "
               "b4 - b4 d5 - - f5 -  b5 - a5 - f5 - d5 - g5 - - d5 - - b4 -  f5 - - - - - . .",
     .Parts = {{Flute, 0.15, "", 0},
               {Marimba, 0.22, "", 0, 9},
               {Horn, 0.04, "", 0, 17},
               {Lute, 0.08, "0.020.010.020.03", 54},
               {Harp, 0.08, "..2...3...2...4.", 59},
               {LowStrings, 0.035, "0-------", 47},
               {HighStrings, 0.035, "1-------", 54},
               {Bass, 0.26, "0.0.0.2.", 35, 1, 99, true}},
     .Shaker = "xxXxxxXxxxXxxxXx",
     .Drum = "X..xX..xX..xX.xx",
     .Volume = 0.52,
     .Room = 0.14},
    {.Name = "Story",
     .Tempo = 76,
     .Beats = 4,
     .Sharps = "",
     .Chords = "Am F C G  Am F G Am  F C G Am  F C G G",
     .Melody = "a4 - - - c5 - e5 -  f5 - - - c5 - - -  e5 - - - g5 - e5 -  d5 - - - - - . . "
               "e5 - - - c5 - a4 -  a4 - - - c5 - f5 - d5 - - - b4 - g4 -  a4 - - - - - . . "
               "c5 - - - f5 - a5 -  g5 - - - e5 - - -  d5 - - - g5 - b5 -  a5 - - - e5 - - - "
               "a5 - - - f5 - c5 -  e5 - - - g5 - - -  b5 - - - g5 - d5 -  d5 - - - b4 - . .",
     .Parts = {{Flute, 0.15, "", 0},
               {Bells, 0.05, "", 12, 9},
               {Harp, 0.15, "01234321", 52},
               {Lute, 0.06, "....5.4.", 60},
               {LowStrings, 0.03, "0-------", 48},
               {HighStrings, 0.03, "1-------", 55},
               {Bass, 0.22, "0-------", 40, 1, 99, true}},
     .Volume = 0.65,
     .Room = 0.28},
};

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return 1;
  for (const Piece& each : Pieces) Write(each, argv[1]);
}
