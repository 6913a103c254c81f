#pragma once

#include "base/waiting.h"

class Pages;

void addAmbiencePages(Pages& pages);

/// Lets the user try comfort mode on a sample, and stores the choice if it is applied.
QCoro::Task<> showComfortPreview();
