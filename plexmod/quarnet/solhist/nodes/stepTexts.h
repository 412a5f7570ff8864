// stepTexts.h
//
// Ids of the host's texts with which the steps of a history are listed.
#pragma once

namespace StepText {

// Formats with a label, followed by a value.
enum Line {
  TextLine = 8185,
  PointLine = 9530,
  SizeLine = 9534,
  AxisLine = 9537,
  AngleLine = 9549,
  YesOrNoLine = 9555,
  CountLine = 9562,
  TurnLine = 9583
};

enum Kind {
  Box = 9528,
  Wedge = 9538,
  Cone,
  Cylinder,
  Sphere = 9550,
  Torus = 9553,
  Pyramid = 9561,
  Extrusion = 9565,
  Revolution = 9569,
  Sweep = 9573,
  Loft = 9579
};

enum Label {
  Shape = 9527,
  Position = 9529,
  Length = 9531,
  Width,
  Height,
  Rotation = 9535,
  Axis,
  Radius = 9541,
  BaseRadius,
  TopRadius,
  MajorRadius,
  MinorRadius,
  BaseMajorRadius,
  BaseMinorRadius,
  TopMajorRadius,
  TorusMajorRadius = 9551,
  TorusMinorRadius,
  BaseToCorner = 9556,
  BaseToEdge,
  TopToCorner,
  TopToEdge,
  Sides,
  ExtrusionHeight = 9566,
  ExtrusionTaper,
  StartAngle = 9570,
  RevolveAngle,
  RevolveAxis,
  PathLength = 9574,
  TwistAngle,
  Bank,
  BankOn,
  BankOff,
  Sections = 9580,
  Paths,
  Guides,
  AlignAngle = 9584,
  Scale
};

}   // namespace StepText
