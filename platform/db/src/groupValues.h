// groupValues.h
//
// Checks of the group codes in tagged data and of their values. Values from callers must pass both, because what does
// not fit could not be written as text, or not be read again. In a stored record a wrong group is damage.
#pragma once

struct resbuf;

// True if the value has the type that belongs to its group. Unknown groups hold texts.
bool vxdbFitsItsGroup(const resbuf& item);
// True for groups that applications may attach to objects, from 1000 to 1071.
bool vxdbIsExtendedDataGroup(int code);
// True for groups that a record may hold: all known ones except those that would end the object or its data.
bool vxdbIsRecordGroup(int code);
