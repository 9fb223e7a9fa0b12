#pragma once

#include <atomic>
#include <mutex>
#include <vector>

struct SoundFile;

// The sound device of the machine. Loaded samples and playing sounds have ids. The id 0 stands for none.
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

  // Loads the samples of a file and returns an id for them, or 0 if this fails. May be called on any thread.
  unsigned Read(const SoundFile& file);
  void Forget(unsigned samples);  // frees samples that Read has loaded; may be called on any thread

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
  std::vector<unsigned> m_forgotten;  // ids of samples that will be freed when no sound is fading out
};
