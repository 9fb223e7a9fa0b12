#pragma once

#include <atomic>
#include <mutex>
#include <vector>

struct SoundFile;

// The loudspeakers. Sounds and samples are known by numbers; 0 is none and may be given to every operation.
class SoundDevice {
 public:
  struct Tone {
    float Volume = 1, Pitch = 1;
    float Side = 0;  // -1 left to 1 right, for sounds of one channel
    bool Loop = false;
    bool operator==(const Tone&) const = default;
  };

  void Open();  // may take a while
  void Close();
  void SetPaused(bool paused);  // a paused device rests, and all its sounds stand still
  bool IsOpen() const { return m_is_open; }

  // Both on any thread. 0 when the file has no samples after all.
  unsigned Read(const SoundFile& file);
  void Forget(unsigned samples);

  unsigned Begin(unsigned samples, const Tone& tone);  // 0 when too much sounds already
  void Change(unsigned sound, const Tone& tone);
  bool HasEnded(unsigned sound) const;
  void End(unsigned sound);  // fades it out within the next frames
  void Step();               // once a frame

 private:
  struct Ending {
    unsigned Sound = 0;
    int FramesLeft = 0;
  };
  void FreeForgotten();

  std::atomic<bool> m_is_open = false;
  void* m_device = nullptr;
  void* m_context = nullptr;
  std::vector<Ending> m_ending;
  std::mutex m_lock;
  std::vector<unsigned> m_forgotten;  // samples, which a sound may still be fading on
};
