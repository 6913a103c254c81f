#pragma once

// Where the build has put what the peers serve.
extern const char* const clipsFolder;
extern const char* const fontsFolder;
