/*
 * Provides a cloudy random field from a square tile that is worked out once and then only read.
 * `octaves` adds up ever finer and weaker random grids, and `noiseAt` reads between the tile's
 * points. Both go through `sample`, whose wrapping makes the edges meet.
 */
#include "peers/art/noise.h"

#include <cmath>
#include <vector>

#include "peers/household/dice.h"

namespace {

constexpr int side = 128;

float between(float from, float to, float share) { return from + (to - from) * share; }

/// Reads between the points of a square grid that repeats; `size` is a power of two.
float sample(const float* grid, int size, float x, float y, bool eased) {
  // Rounding down, unlike a cast, keeps negative positions right: -0.25 lies 0.75 of the way from
  // point -1 to 0, and the mask turns -1 into the last point.
  const float left = std::floor(x);
  const float top = std::floor(y);
  float across = x - left;
  float down = y - top;
  if (eased) {
    across *= across * (3 - 2 * across);
    down *= down * (3 - 2 * down);
  }
  const int last = size - 1;
  const float* above = grid + (int(top) & last) * size;
  const float* below = grid + ((int(top) + 1) & last) * size;
  const int one = int(left) & last;
  const int other = (one + 1) & last;
  return between(between(above[one], above[other], across),
                 between(below[one], below[other], across), down);
}

std::vector<float> octaves() {
  std::vector<float> tile(side * side, 0.5F);
  Dice dice(7);
  float strength = 0.27F;
  // Five grids, of 4 to 64 points a side, each with 0.56 of the strength before. The fixed seed
  // gives the same tile on each run.
  for (int size = 4; size < side; size *= 2, strength *= 0.56F) {
    std::vector<float> grid(size_t(size) * size_t(size));
    for (float& point : grid) point = float(dice.real(-strength, strength));
    const float step = float(size) / side;
    for (int y = 0; y < side; ++y)
      for (int x = 0; x < side; ++x)
        tile[y * side + x] += sample(grid.data(), size, float(x) * step, float(y) * step, true);
  }
  return tile;
}

} // namespace

float noiseAt(float x, float y) {
  static const std::vector<float> tile = octaves();
  return sample(tile.data(), side, x * side, y * side, false);
}
