#include "platform/storage/Credentials.h"

#include <libsecret/secret.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "platform/base/BackgroundThread.h"
#include "platform/base/DateTime.h"
#include "platform/base/Log.h"

namespace {

// How many seconds Finish waits at most. The keyring may be asking the player for its password, which can take for
// ever.
constexpr double LongestWait = 1;

struct Secrets {
  BackgroundThread Keyring;

  std::mutex Lock;  // for all members below
  std::string Owner;
  std::map<std::string, std::string, std::less<>> Known;  // contains "" for a secret that was removed
  bool IsLocked = false;  // Known may be incomplete, because the keyring is locked or was not read yet
  bool IsAsking = false;  // the keyring may be asking the player for its password
};

Secrets& TheSecrets() {
  static auto* secrets = new Secrets;  // never destroyed, because the keyring may answer while the program ends
  return *secrets;
}

const SecretSchema Schema = {"org.freedesktop.Secret.Generic",
                             SECRET_SCHEMA_NONE,
                             {{"owner", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"name", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

struct Release {
  void operator()(GHashTable* table) const { g_hash_table_unref(table); }
  void operator()(GError* error) const { g_error_free(error); }
  void operator()(SecretValue* value) const { secret_value_unref(value); }
};
template <class Type>
using Owned = std::unique_ptr<Type, Release>;

// Whether there is a session bus, through which libsecret reaches the keyring. To be called before libsecret is used,
// because libsecret would try to start a bus if there is none.
bool HasSessionBus() {
  const char* address = std::getenv("DBUS_SESSION_BUS_ADDRESS");
  const char* runtime = std::getenv("XDG_RUNTIME_DIR");
  std::error_code error;
  return (address && *address) || (runtime && std::filesystem::exists(std::string(runtime) + "/bus", error));
}

void ReportNoKeyring(const std::string& reason) {
  static std::once_flag once;
  std::call_once(once, [&] { Log::Write(LogLevel::Log, "No keyring, so passwords are not remembered: " + reason); });
}

// Calls a function of libsecret, if there is a desktop session. Only the first error is logged.
template <class Call>
void CallKeyring(Call call) {
  if (!HasSessionBus()) return ReportNoKeyring("there is no desktop session");
  GError* error = nullptr;
  call(&error);
  if (error) ReportNoKeyring(Owned<GError>(error)->message);
}

GList* Search(const std::string& owner, int flags) {
  GList* items = nullptr;
  CallKeyring([&](GError** error) {
    items = secret_password_search_sync(&Schema, static_cast<SecretSearchFlags>(SECRET_SEARCH_ALL | flags), nullptr,
                                        error, "owner", owner.c_str(), nullptr);
  });
  return items;
}

// Adds a secret that was read from the keyring. `owner` is the settings folder to which the secret belongs. Does
// nothing if Open was called for another folder meanwhile.
void AddSecret(Secrets& secrets, const std::string& owner, const char* name, const char* secret) {
  const std::lock_guard lock(secrets.Lock);
  if (secrets.Owner != owner) return;
  secrets.Known.emplace(name, secret);  // has no effect if Set has stored a newer secret meanwhile
}

// Reads from the keyring all secrets that were stored for the settings folder `owner`.
void ReadAll(Secrets& secrets, const std::string& owner) {
  GList* items = Search(owner, SECRET_SEARCH_LOAD_SECRETS);
  bool is_locked = false;
  for (GList* each = items; each; each = each->next) {
    auto* item = static_cast<SecretRetrievable*>(each->data);
    const Owned<GHashTable> attributes(secret_retrievable_get_attributes(item));
    const auto* name = static_cast<const char*>(g_hash_table_lookup(attributes.get(), "name"));
    const Owned<SecretValue> value(secret_retrievable_retrieve_secret_sync(item, nullptr, nullptr));
    if (!value) is_locked = true;  // the secret cannot be read while the keyring is locked
    const char* secret = value ? secret_value_get_text(value.get()) : nullptr;
    if (name && secret) AddSecret(secrets, owner, name, secret);
  }
  g_list_free_full(items, g_object_unref);
  const std::lock_guard lock(secrets.Lock);
  const bool is_folder_still_open = secrets.Owner == owner;  // false if Open has switched to another folder
  if (is_folder_still_open) secrets.IsLocked = is_locked;
}

void UnlockAndReadAll(Secrets& secrets, const std::string& owner) {
  // This search only serves to unlock the keyring. Its results are not used.
  g_list_free_full(Search(owner, SECRET_SEARCH_UNLOCK), g_object_unref);
  ReadAll(secrets, owner);
  const std::lock_guard lock(secrets.Lock);
  secrets.IsAsking = false;
}

// Stores a secret in the keyring, or removes the entry if the secret is empty.
void StoreSecret(const std::string& owner, const std::string& name, const std::string& secret) {
  CallKeyring([&](GError** error) {
    if (secret.empty()) {
      secret_password_clear_sync(&Schema, nullptr, error, "owner", owner.c_str(), "name", name.c_str(), nullptr);
    } else {
      const std::string label = name + " (" + owner + ")";
      secret_password_store_sync(&Schema, SECRET_COLLECTION_DEFAULT, label.c_str(), secret.c_str(), nullptr, error,
                                 "owner", owner.c_str(), "name", name.c_str(), nullptr);
    }
  });
}

}  // namespace

// Forgets the secrets of the previous settings folder, and starts to read those of the new folder, whose path is
// `owner`. If `owner` is "", the keyring is not used.
void Credentials::Open(const std::string& owner) {
  Secrets& secrets = TheSecrets();
  Finish();  // gives the keyring up to a second to store earlier changes
  {
    const std::lock_guard lock(secrets.Lock);
    secrets.Known.clear();
    secrets.Owner = owner;
    secrets.IsLocked = !owner.empty();  // until the keyring has been read
  }
  Unlock();  // also reads the secrets
}

std::string Credentials::Get(std::string_view name) {
  Secrets& secrets = TheSecrets();
  const std::lock_guard lock(secrets.Lock);
  const auto found = secrets.Known.find(name);
  return found == secrets.Known.end() ? std::string() : found->second;
}

bool Credentials::IsLocked() {
  Secrets& secrets = TheSecrets();
  std::unique_lock lock(secrets.Lock);
  const bool is_locked = secrets.IsLocked;
  const std::string owner = secrets.Owner;
  lock.unlock();  // ReadAll may run on this thread, and takes the lock itself
  // Tries again to read the secrets, because the player may have unlocked the keyring meanwhile.
  if (is_locked && secrets.Keyring.Finish(0)) secrets.Keyring.Run([&secrets, owner] { ReadAll(secrets, owner); });
  return is_locked;
}

// Reads the secrets that could not be read yet. If the keyring is locked, the player is asked for its password, but
// never twice at the same time.
void Credentials::Unlock() {
  Secrets& secrets = TheSecrets();
  std::unique_lock lock(secrets.Lock);
  if (!secrets.IsLocked || secrets.IsAsking) return;
  secrets.IsAsking = true;
  const std::string owner = secrets.Owner;
  lock.unlock();
  secrets.Keyring.Run([&secrets, owner] { UnlockAndReadAll(secrets, owner); });
}

// The new secret can be read at once. The keyring stores it in the background.
void Credentials::Set(std::string_view name, std::string_view secret) {
  Secrets& secrets = TheSecrets();
  const std::lock_guard lock(secrets.Lock);
  secrets.Known.insert_or_assign(std::string(name), secret);
  if (secrets.Owner.empty()) return;
  secrets.Keyring.Run([owner = secrets.Owner, name = std::string(name), secret = std::string(secret)] {
    StoreSecret(owner, name, secret);
  });
}

void Credentials::Finish() { TheSecrets().Keyring.Finish(LongestWait); }
