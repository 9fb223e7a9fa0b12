# Sourced by ./play and ./check: installs missing packages and builds a preset.

install_packages() {
  local wanted missing
  wanted=$(grep -v '^#' packages.txt)
  missing=$(comm -23 <(sort <<<"$wanted") \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort))
  [ -z "$missing" ] && return
  local install="apt-get install --no-install-recommends $(echo $missing)" as_root=
  if [ "$(id -u)" != 0 ]; then
    as_root=sudo
    if ! { command -v sudo && sudo -v; } >/dev/null; then
      printf 'Packages are missing. Somebody has to run this line as root:\n\n  apt-get update && %s\n\n' "$install" >&2
      return 1
    fi
  fi
  echo "Installing:" $missing
  $as_root apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $as_root $install -y -qq >/dev/null
}

# Lets ccache find compiled files again after the project's folder was moved, renamed or copied.
export CCACHE_BASEDIR=$PWD

# Runs CMake if that was not done yet for this preset, or if the project's folder was moved since.
configure() {  # PRESET
  local folder=build/$1
  grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" && [ -f "$folder/build.ninja" ] && return
  # Deletes files that contain the old path. The precompiled headers have to go, too, because ccache would not recognise
  # files that were compiled with them.
  find "$folder" \( -name CMakeCache.txt -o -name '*_tests.cmake' -o -name '*.gch' \) -delete 2>/dev/null || true
  cmake --preset "$1" >/dev/null
}

# Prints how many processes may run at once if each needs this much memory. The limits are the processor cores and the free
# memory of the machine and of the container. If JOBS is set, it prints that number instead.
jobs_of() {  # MEGABYTES
  local free cores limit
  free=$(awk '/^MemAvailable:/ { print int($2 / 1024) }' /proc/meminfo)
  for limit in $(grep -hs '^[0-9]' /sys/fs/cgroup{,/memory}{,"$(group_of memory)"}/memory.{max,limit_in_bytes}); do
    ((limit >> 20 < free)) && free=$((limit >> 20))
  done
  cores=$(nproc)
  for limit in $(
    for folder in /sys/fs/cgroup{,/cpu}{,"$(group_of cpu)"}; do
      cat "$folder/cpu.max" || paste "$folder"/cpu.cfs_{quota,period}_us
    done 2>/dev/null | awk '/^[1-9]/ && $2 > 0 { print int(($1 + $2 - 1) / $2) }'
  ); do
    ((limit < cores)) && cores=$limit
  done
  local jobs=$((free / $1))
  echo "${JOBS:-$((jobs < 1 ? 1 : jobs < cores ? jobs : cores))}"
}

group_of() {  # CONTROLLER
  sed -nE "s/^[0-9]+:(([^:]*,)?$1(,[^:]*)?)?://p" /proc/self/cgroup 2>/dev/null | head -n 1
}

# Builds the targets. Does nothing if neither the sources nor the programs have changed since the last build.
build() {  # PRESET TARGET...
  local folder=build/$1 preset=$1 sources
  shift
  local note="$folder/built $*"
  sources=$(sum_of CMakeLists.txt CMakePresets.json packages.txt tools src sandbox tests bench)
  [ "$(cat "$note" 2>/dev/null)" = "$sources, $(sum_of_programs "$folder" "$@")" ] && return
  install_packages || return  # needed when this file is sourced in a terminal, which does not stop at errors
  mkdir -p "$folder"
  (
    flock 9  # prevents two builds at the same time, which would write the same files
    configure "$preset" || exit
    cmake --build "$folder" -j "$(jobs_of 1200)" --target "$@" && exit
    echo "If a compiler was killed, memory was short. One at a time needs less: JOBS=1 ./play, or JOBS=1 ./check" >&2
    exit 1
  ) 9>"$folder/lock" || return
  echo "$sources, $(sum_of_programs "$folder" "$@")" >"$note"
}

sum_of() { find "$@" -type f -print0 2>/dev/null | LC_ALL=C sort -z | xargs -0r cksum | cksum; }

sum_of_programs() {  # FOLDER TARGET...
  local folder=$1 target names=()
  shift
  for target in "${@/#all/*}"; do names+=(-o -name "$target"); done
  sum_of "$folder" -maxdepth 2 -perm -u=x \( -false "${names[@]}" \)
}
