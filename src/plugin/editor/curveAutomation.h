// Tells the host what the user changes in the editor of a signal generator or of an ADSR. Connecting again doubles
// nothing, and either side may go first. Window thread only.
#pragma once

#include <span>

class AutomationAdapter;
class MADSREditor;
class MSignalGeneratorEditor;
class ParameterSignalGenerator;

// Null adapters are left out.
void ConnectEditor(MSignalGeneratorEditor& editor, std::span<ParameterSignalGenerator* const> adapters);
void ConnectEditor(MADSREditor& editor, AutomationAdapter& adapter);
