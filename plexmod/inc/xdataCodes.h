// xdataCodes.h
#pragma once

// Group codes of extended data, which tell the types of its values.
namespace XDataCode {
enum : int {
  Text = 1000,
  Application = 1001,   // its name, before its values
  Place = 1011,         // moves along with the object
  Real = 1040,
  Int16 = 1070,
  Int32 = 1071
};
}
