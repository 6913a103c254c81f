#pragma once

class Pages;

void addDownloadsPages(Pages& pages);
/// Reads the stored queue, and tells from then on when a recording gets nothing.
void startDownloads();
