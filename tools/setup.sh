# For ./run, ./test and tools/release: installs what is missing on Debian 12 or 13 and builds. Nothing here downloads anything but Debian's
# packages, and only installing them asks for rights.

packages="
  g++ cmake ninja-build pkg-config mold ccache python3
  qt6-base-dev qt6-base-private-dev qt6-declarative-dev qt6-declarative-private-dev qt6-svg-dev
  qt6-positioning-dev qt6-webview-dev qt6-webview-plugins qt6-qpa-plugins qtkeychain-qt6-dev
  qml6-module-qtquick qml6-module-qtquick-window qml6-module-qtquick-controls qml6-module-qtquick-templates
  qml6-module-qtqml-workerscript qml6-module-qtwebview
  libzip-dev libminizip-dev libsndfile1-dev libopenal-dev libbox2d-dev libsodium-dev libsqlite3-dev libmicrohttpd-dev libcpp-httplib-dev nlohmann-json3-dev
  libfontconfig-dev libcairo2-dev libjpeg-dev libpng-dev
  fonts-inter fonts-noto-core fonts-noto-cjk fonts-materialdesignicons-webfont
  libgtest-dev libbenchmark-dev"

say() { printf '%s\n' "$*"; }

missing_packages() {
  local installed
  installed=" $(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $packages 2>/dev/null | sed -n 's/^installed //p' | tr '\n' ' ') "
  for package in $packages; do
    [[ $installed == *" $package "* ]] || printf '%s ' "$package"
  done
}

as_root() {
  if [ "$(id -u)" = 0 ]; then "$@"
  elif command -v sudo >/dev/null; then sudo "$@"
  else say "Please run this once as root: $*"; exit 1
  fi
}

install_missing() {
  local missing
  missing=$(missing_packages)
  [ -z "$missing" ] && return
  say "Installing what is missing: $missing"
  as_root apt-get update -qq
  as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

# Reads what ninja says ("[12/345] Building ...") and tells how far a long build is.
show_progress() {
  local line told=-1 percent
  while IFS= read -r line; do
    [[ $line =~ ^\[([0-9]+)/([0-9]+)\] ]] || continue
    ((BASH_REMATCH[2] < 100)) && continue
    percent=$((100 * BASH_REMATCH[1] / BASH_REMATCH[2]))
    if [ -t 1 ]; then printf '\r%3d %% built' "$percent"
    elif ((percent / 10 > told)); then told=$((percent / 10)); say "$percent % built"
    fi
  done
  if [ -t 1 ] && [ -n "${percent:-}" ]; then say; fi
}

build_folder=build settings=  # a release has its own

# A build folder that was copied along with the project still belongs to the project it came from.
is_set_up() {
  kept_by_cmake() { sed -n "s/^$1=//p" "$build_folder/CMakeCache.txt"; }
  [ -f "$build_folder/build.ninja" ] && [ "$(kept_by_cmake CMAKE_HOME_DIRECTORY:INTERNAL)" -ef . ] &&
    [ "$(kept_by_cmake SETTINGS:FILEPATH)" = "$settings" ]
}

# Builds the named targets, or everything. One build at a time: ninja doesn't look out for others in its folder.
build() {
  mkdir -p "$build_folder"
  exec {turn}>"$build_folder/turn"
  flock -n "$turn" || { say "Waiting for another build ..."; flock "$turn"; }
  if ! is_set_up; then
    say "The first build takes some minutes."
    rm -rf "$build_folder"/CMakeCache.txt "$build_folder"/CMakeFiles
    cmake -S . -B "$build_folder" -G Ninja -DSETTINGS="$settings" >/dev/null
  fi
  say "Building ..."
  cmake --build "$build_folder" ${1:+--target "$@"} 2>&1 | tee "$build_folder/last_build.log" | show_progress
  if [ "${PIPESTATUS[0]}" != 0 ]; then
    grep -E 'error|Error|FAILED' -A 5 "$build_folder/last_build.log" | head -n 60
    exit 1
  fi
  exec {turn}>&-
}

# Qt wants a private folder for the session; a machine without a login manager has none.
if [ -z "${XDG_RUNTIME_DIR:-}" ]; then
  mkdir -p build && mkdir -p -m 700 build/runtime
  export XDG_RUNTIME_DIR=$PWD/build/runtime
fi
