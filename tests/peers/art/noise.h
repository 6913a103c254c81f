#pragma once

/// A soft, cloudy field between 0 and 1 that repeats after 1 in both directions.
float noiseAt(float x, float y);
