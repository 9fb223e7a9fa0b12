#pragma once

#include <atomic>
#include <mutex>
#include <vector>

struct SoundFile;

// The sound device of the machine. Each file that it has loaded has a number, and so has each sound that it plays. All
// functions also accept the number 0, which stands for no file or no sound.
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

  // Read loads the samples of a file into the device. It returns a number that stands for these samples in the other
  // functions, or 0 if the file cannot be read. Forget tells the device that the samples are no longer needed. A sound
  // that is fading out may still use them, so the device keeps them until no sound is fading out. Both functions may be
  // called on any thread.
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
