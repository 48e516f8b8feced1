/*
 * Deletes an owned object; otherwise GetObject gives null and nothing happens.
 */
#include "core/containers/MUserData.h"

void MUserData::DeleteObject() noexcept { delete GetObject(); }
