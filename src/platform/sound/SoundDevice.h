#pragma once

#include <atomic>
#include <mutex>
#include <vector>

struct SoundFile;

// The sound device of the machine. Loaded samples and playing sounds have numbers. 0 stands for none.
class SoundDevice {
 public:
  struct Tone {
    float Volume = 1, Pitch = 1;
    float Side = 0;  // -1 is left, 1 is right; has no effect on stereo sounds
    bool Loop = false;
    bool operator==(const Tone&) const = default;
  };

  void Open();  // may take long
  void Close();
  void SetPaused(bool paused);  // pauses all sounds, or continues them
  bool IsOpen() const { return m_is_open; }

  // Read loads the samples of a file and returns their number, or 0 if it fails. Both functions may be called on any
  // thread.
  unsigned Read(const SoundFile& file);
  void Forget(unsigned samples);

  unsigned Begin(unsigned samples, const Tone& tone);  // returns 0 without a device, or if too many sounds are playing
  void Change(unsigned sound, const Tone& tone);
  bool HasEnded(unsigned sound) const;
  void End(unsigned sound);  // fades the sound out within the next frames
  void Step();               // to be called once in each frame

 private:
  struct FadingSound {
    unsigned Sound = 0;
    int FramesLeft = 0;
  };
  void FreeForgottenSamples();

  std::atomic<bool> m_is_open = false;
  void* m_device = nullptr;
  void* m_context = nullptr;
  std::vector<FadingSound> m_fading;
  std::mutex m_lock;
  // The numbers that were passed to Forget. Each stands for the samples of a file, which are freed once no sound is
  // fading out.
  std::vector<unsigned> m_forgotten;
};
