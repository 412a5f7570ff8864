// xdataCodes.h
#pragma once

// Group codes of extended data, which tell the types of its values.
namespace XDataCode {
enum : int {
  Text = 1000,
  Application = 1001,   // name of the application that owns the values after it
  Place = 1011,         // a point that is transformed with the object
  Real = 1040,
  Int16 = 1070,
  Int32 = 1071
};
}
