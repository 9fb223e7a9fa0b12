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
      exit 1
    fi
  fi
  echo "Installing:" $missing
  $as_root apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $as_root $install -y -qq >/dev/null
}

# build PRESET TARGET...   quiet when there is nothing to do
build() {
  local preset=$1
  shift
  # CMake notes down where everything lies. After a move it looks anew, and ccache has what was compiled before.
  export CCACHE_BASEDIR=$PWD
  if [ ! -f "build/$preset/build.ninja" ] ||
    ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$preset/CMakeCache.txt" 2>/dev/null; then
    rm -f "build/$preset/CMakeCache.txt"
    cmake --preset "$preset" >/dev/null
  fi
  cmake --build "build/$preset" ${JOBS:+-j "$JOBS"} --target "$@"
}
