#pragma once
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Sdk/Activities/IUser.h"

namespace Ivra::ActivitiesPlugin {

/// What the wall shows of the name that someone in the audience gave.
inline QString ShownNameOf(const Sdk::IUser& user) { return Framework::Truncate(user.Name(), 60); }

}  // namespace Ivra::ActivitiesPlugin
