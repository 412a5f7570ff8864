// groupValues.h
//
// Which groups of tagged data stand where, and which values they hold. Whoever takes values from callers asks for both:
// what does not fit could never be written as text, or never be read again. In a stored record a wrong group is damage.
#pragma once

struct resbuf;

// The value has the type that the group's values have. Groups that nobody knows hold texts.
bool vxdbFitsItsGroup(const resbuf& item);
// One of those that applications may hang on objects, from 1000 to 1071.
bool vxdbIsExtendedDataGroup(int code);
// One that may stand in a record: anything known but what would end the object or its data.
bool vxdbIsRecordGroup(int code);
