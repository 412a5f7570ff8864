// groupValues.h
//
// Which values a group of tagged data may hold. Whoever takes values from outside asks here: what does not fit could
// never be written as text, or never be read again.
#pragma once

struct resbuf;

// The value has the type that the group's values have. Groups that nobody knows hold texts.
bool vxdbFitsItsGroup(const resbuf& item);
// One of the values that applications may hang on objects, from 1000 to 1071.
bool vxdbIsExtendedData(const resbuf& item);
// One of the values of a record: anything known but what would end the object or its data.
bool vxdbIsRecordData(const resbuf& item);
