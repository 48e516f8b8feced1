/*
 * Registers the graph controls with MXmlLoader, each under its class name in lower case without
 * the leading M.
 */
#include "graphs/InstallGraphs.h"

#include "graphs/MGraphEditor.h"
#include "graphs/MVector2DEditor.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "gui/xml/MXmlLoader.h"

void InstallGraphs() {
  MXmlLoader::RegisterControl<MGraphEditor>("grapheditor");
  MXmlLoader::RegisterControl<MSignalGeneratorEditor>("signalgeneratoreditor");
  MXmlLoader::RegisterControl<MVector2DEditor>("vector2deditor");
}
