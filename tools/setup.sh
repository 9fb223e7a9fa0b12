# Sourced by ./play and ./check: installs missing packages and builds a preset.

install_packages() {
  local wanted missing
  wanted=$(grep -v '^#' packages.txt)
  missing=$(comm -23 <(sort <<<"$wanted") \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort))
  [ -z "$missing" ] && return
  echo "Installing:" $missing
  local as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  $as_root apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

# build PRESET TARGET...   quiet when there is nothing to do
build() {
  local preset=$1
  shift
  [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >/dev/null
  cmake --build "build/$preset" ${JOBS:+-j "$JOBS"} --target "$@"
}
