# What ./run, ./test, ./bench and the tools share. Source it; it changes to the project's folder.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# They save the compiler a third of its time.
large_pages=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=67108864

step() { printf '\033[1m== %s\033[0m\n' "$*" >&2; }

# need GROUP...: installs what is missing of these groups of tools/packages.txt.
need() {
  local wanted missing=() package as_root=()
  wanted=$(awk -v groups=" $* " '/^\[/ { on = index(groups, " " substr($0, 2, length - 2) " "); next }
                                 on && /^[a-z]/' tools/packages.txt)
  if ! command -v dpkg-query >/dev/null; then
    echo "This is no Debian system: see tools/packages.txt for what the build needs." >&2
    return
  fi
  local installed
  installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p')
  for package in $wanted; do grep -qxF "$package" <<<"$installed" || missing+=("$package"); done
  ((${#missing[@]})) || return 0

  step "Installing ${missing[*]}"
  ((EUID == 0)) || as_root=(sudo)
  "${as_root[@]}" apt-get update
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
    apt-get install --yes --no-install-recommends "${missing[@]}"
}

# build release|test TARGET...: into build/release or build/test.
build() {
  local kind=$1 options=(-DCMAKE_BUILD_TYPE=Release -DCMAKE_CXX_FLAGS_RELEASE="-O2 -DNDEBUG")
  shift
  [[ $kind == test ]] && options=(-DCMAKE_BUILD_TYPE=None -DTAVLO_SANITIZE=ON)
  # With paths relative to the project, a fresh clone finds what another one compiled.
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
  export CCACHE_SLOPPINESS=pch_defines,time_macros
  if [[ ! -f build/$kind/build.ninja ]]; then
    step "Configuring the $kind build"
    cmake -S . -B "build/$kind" -G Ninja --log-level=WARNING "${options[@]}" \
      -DCMAKE_CXX_COMPILER=clang++-19 -DCMAKE_CXX_COMPILER_LAUNCHER=ccache
  fi
  step "Building ($kind)"
  GLIBC_TUNABLES=$large_pages ninja -C "build/$kind" "$@"
}

# run_tests CTEST-ARGUMENT...
run_tests() {
  env -u QT_QPA_PLATFORM ctest --parallel "$(nproc)" --output-on-failure --no-tests=error "$@"
}
