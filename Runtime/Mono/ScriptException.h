#pragma once

#include <exception>
#include <string>

// The managed exceptions that native code raises.
enum class ScriptExceptionKind { kNullReference, kIndexOutOfRange, kStackOverflow, kOrvel };

// An error that the calling script receives as a managed exception. It travels through native code as an
// ordinary C++ exception, so destructors run, and the binding that the script called converts it.
class ScriptException : public std::exception {
 public:
    ScriptException(ScriptExceptionKind kind, std::string message)
        : m_Kind(kind), m_Message(std::move(message)) {}

    ScriptExceptionKind GetKind() const { return m_Kind; }
    const char* what() const noexcept override { return m_Message.c_str(); }

 private:
    ScriptExceptionKind m_Kind;
    std::string m_Message;
};

// Use these only below a binding, that is, in code that a script called.
[[noreturn]] void RaiseNullReferenceException();
[[noreturn]] void RaiseNullReferenceExceptionMessage(const std::string& message);
[[noreturn]] void RaiseIndexOutOfRangeException(const std::string& message);
[[noreturn]] void RaiseStackOverflowException(const std::string& message);
[[noreturn]] void RaiseOrvelException(const std::string& message);

// Call in a binding's catch block. The script sees the exception when the binding returns.
void PassCaughtExceptionToScript();
