/*
 * Lets a reset go ahead at once when confirmations are off; otherwise asks, then checks that the
 * owner still lives.
 */
#include "product/editor/ConfirmReset.h"

#include "core/text/Translate.h"
#include "gui/controls/MControl.h"
#include "plugin/MAudioPlugin.h"
#include "widgets/dialogs/messages.h"

bool ConfirmReset(const char* question, MControl& owner) {
  if (!MAudioPlugin::GetConfirmationEnabled()) return true;
  const MLifeGuard alive(owner);
  return AskQuestion(Translate(question), &owner) && alive;
}
