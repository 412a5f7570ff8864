// Lets a test examine an abort that would have ended the process.
#pragma once

#include "rxClass.h"
#include "vxString.h"

struct Aborted
{
  VxString text;
};

// Returns the message with which the action aborts. Empty if it does not abort.
template<class F>
VxString abortText(F action)
{
  vxrxSetAbortHandler([](const wchar_t* text) { throw Aborted{text}; });
  VxString text;
  try
  {
    action();
  }
  catch (const Aborted& aborted)
  {
    text = aborted.text;
  }
  vxrxSetAbortHandler(nullptr);
  return text;
}
