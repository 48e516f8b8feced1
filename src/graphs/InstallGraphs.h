#pragma once

// Lets descriptions of windows name the controls of this layer. Follows InstallWidgets.
void InstallGraphs();
