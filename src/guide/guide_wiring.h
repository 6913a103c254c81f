#pragma once

/// Lets `Catalog` answer from the guide files, and removes a source's guide with the source.
void connectGuideFiles();
