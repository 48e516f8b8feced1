// Publishes the parameters of an effect: makes an adapter for each one that hosts automate, in the effect's order, and
// adds it to the plug-in. Those of the temporary lists are temporary adapters.
//
// Run it again, behind DestroyTemporaryAutomationAdapters, with `onlyTemporary` when the effect's temporary parameters
// changed. RebuildParameterIndex follows.
#pragma once

class MAudioPlugin;
class MPlugin;

// Throws for a parameter of an unknown kind; the adapters made before it stay.
void BuildEffectParameters(MAudioPlugin& plugin, MPlugin& effect, bool onlyTemporary = false);
