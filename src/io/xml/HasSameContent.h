// Whether two XML items hold the same, whatever they are called themselves.
#pragma once

class MXMLItem;

bool HasSameContent(const MXMLItem& a, const MXMLItem& b);
