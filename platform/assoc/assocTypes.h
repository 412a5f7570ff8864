// assocTypes.h
//
// Words that the whole associative framework uses: how up to date something is, how an action is told of changes, and
// the values that actions are driven by.
#pragma once

#include "dbFields.h"
#include "geMatrix.h"

#include <variant>

class VxDbObject;

// Modules pass it to every constructor: a class with an implementation of its own asks its parent to make none. The
// constructors that take VxDbSystemInternals* make none either.
enum VxDbAssocCreateImpObject { kVxDbAssocCreateImpObject = 0, kVxDbAssocDoNotCreateImpObject = 1 };

enum class VxDbAssocStatus : Int16 {
  upToDate = 0,
  changedDirectly = 1,
  changedThroughAction = 2,
  runAgain = 3,   // nothing changed, but what it made has to be made again
  failed = 4,
  toErase = 5,   // final
  suppressed = 6
};
inline bool vxdbAssocNeedsEvaluation(VxDbAssocStatus status)
{
  return status >= VxDbAssocStatus::changedDirectly && status <= VxDbAssocStatus::runAgain;
}
// Takes no part any more, or for the time being.
inline bool vxdbAssocIsOut(VxDbAssocStatus status)
{
  return status == VxDbAssocStatus::toErase || status == VxDbAssocStatus::suppressed;
}
// What remains when something at one status is told another one.
VxDbAssocStatus vxdbAssocStronger(VxDbAssocStatus present, VxDbAssocStatus told);

enum class VxDbAssocDraggingState {
  none = 0,
  firstSample = 1,
  laterSample = 2,
  end = 3   // on the objects of the drawing
};

// A value of an action: a number, a text or nothing.
class VxDbEvalVariant
{
public:
  enum Type { kNone = 0, kDouble = 1, kInt32 = 2, kInt16 = 3, kString = 4 };

  VxDbEvalVariant() = default;
  VxDbEvalVariant(double value) : m_value(value) {}
  VxDbEvalVariant(Int32 value) : m_value(value) {}
  VxDbEvalVariant(Int16 value) : m_value(value) {}
  VxDbEvalVariant(const VxString& value) : m_value(value) {}
  VxDbEvalVariant(const wchar_t* value) : m_value(VxString(value)) {}

  Type type() const { return static_cast<Type>(m_value.index()); }
  template<class T>
  const T* get() const   // null when it has another type
  {
    return std::get_if<T>(&m_value);
  }
  bool getNumber(double& number) const;   // of any kind
  VxDbEvalVariant withNumber(
    double number) const;   // the number in this value's type; one without type becomes a Double

  bool operator==(const VxDbEvalVariant& other) const { return m_value == other.m_value; }
  bool operator!=(const VxDbEvalVariant& other) const { return !(*this == other); }

  void listFields(VxDbFields& fields);

private:
  std::variant<std::monostate, double, Int32, Int16, VxString> m_value;   // in the order of the types
};

// Told to the bodies of the actions on an object before it changes.
class VxDbAssocNotificationData
{
public:
  explicit VxDbAssocNotificationData(const VxDbObject* object) : m_object(object) {}
  virtual ~VxDbAssocNotificationData();

  const VxDbObject* object() const { return m_object; }
  bool isForObjectItself() const { return true; }   // and not for a block that holds it

private:
  const VxDbObject* m_object = nullptr;
};

class VxDbAssocTransformByNotificationData : public VxDbAssocNotificationData
{
public:
  VxDbAssocTransformByNotificationData(const VxDbObject* object, const VxGeMatrix3d& matrix)
    : VxDbAssocNotificationData(object), m_matrix(matrix)
  {}
  ~VxDbAssocTransformByNotificationData() override;

  const VxGeMatrix3d& matrix() const { return m_matrix; }

private:
  VxGeMatrix3d m_matrix;
};
