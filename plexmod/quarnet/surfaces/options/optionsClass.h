// optionsClass.h
//
// Macros that define a class of options: a value that owns a record of its own, which copies do not share.
#pragma once

// Generates the value semantics of an options class around a record held in m_imp, and accessors
// that forward to the fields of that record. Copy construction allocates a new record, while
// assignment copies the values into the record that is already there, so references obtained from
// it before stay valid. Both need a non-null m_imp on the other side. Use the macros in a source
// file where Record is a complete type, because creating, copying and deleting it require that.
// With draftAngle and setDraftAngle as read and write, the getter returns m_imp->draftAngle and
// the setter stores its argument there as given.
#define QUARNET_DEFINE_OPTIONS(Name, Record)                                                                           \
  Name::Name() : m_imp(new Record)                                                                                     \
  {}                                                                                                                   \
  Name::Name(const Name& other) : m_imp(new Record(*other.m_imp))                                                      \
  {}                                                                                                                   \
  Name::~Name() = default;                                                                                             \
  Name& Name::operator=(const Name& other)                                                                             \
  {                                                                                                                    \
    *m_imp = *other.m_imp;                                                                                             \
    return *this;                                                                                                      \
  }

// Getter and setter of one option. The field of the record has the name of the getter.
#define QUARNET_OPTION(Type, Name, read, write)                                                                        \
  Type Name::read() const                                                                                              \
  {                                                                                                                    \
    return m_imp->read;                                                                                                \
  }                                                                                                                    \
  void Name::write(Type value)                                                                                         \
  {                                                                                                                    \
    m_imp->read = value;                                                                                               \
  }
