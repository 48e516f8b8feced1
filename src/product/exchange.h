// What the exchange with the maker's web service needs beside the data itself.
#pragma once

#include "core/text/MString.h"

// By this text, which is another one every year, the service knows that a message comes from here. What it is made from
// is the number "SubmissionMultiplier" of the plug-in configuration.
MString MakeSubmissionCheckText();

// The maker's addresses are the attributes "WebHost" and "SupportAddress" of the plug-in configuration, and empty
// without them. The host may name a port.
MString GetWebHost();
MString GetSupportAddress();
// Of a page or service there; empty without a host.
MString GetWebAddress(const MString& path);
// What the user asks for can't do without: these throw, and the message tells where an address that is missing is set.
MString RequireSupportAddress();
MString RequireWebAddress(const MString& path);
