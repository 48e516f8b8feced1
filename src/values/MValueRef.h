// How values and controls edit a variable: one of their owner's, or one of their own.
//
//   MValueRef<double>(&settings.gain)   the owner's variable, which must outlive whatever edits it
//   MValueRef<double>(0.5)              a number: starts the editor's own variable, or goes into the one it edits
//   MValueRef<double>()                 the editor's own variable
//
// A constructor that takes an MValueRef takes the pointer or the number itself.
#pragma once

#include <concepts>
#include <type_traits>

template <class T>
struct MValueRef {
  MValueRef() = default;
  MValueRef(T* variable) : target(variable), set(variable != nullptr) {}
  template <std::convertible_to<T> Number>
  requires(!std::is_pointer_v<Number>) MValueRef(Number number) : value(static_cast<T>(number)), set(true) {}

  T value{};
  T* target = nullptr;
  bool set = false;
};

// The variable behind a value or a control.
template <class T>
class MBoundVariable {
 public:
  explicit MBoundVariable(const MValueRef<T>& ref) : m_own(ref.value), m_variable(ref.target ? ref.target : &m_own) {}
  MBoundVariable(const MBoundVariable&) = delete;  // it may point into itself
  MBoundVariable& operator=(const MBoundVariable&) = delete;

  const T& Get() const { return *m_variable; }

  // Both answer whether another number can be read now.
  bool Set(const T& value) {
    if (*m_variable == value) return false;
    *m_variable = value;
    return true;
  }
  bool Bind(const MValueRef<T>& ref) {
    if (!ref.target && ref.set) return Set(ref.value);
    const T before = *m_variable;
    m_variable = ref.target ? ref.target : &m_own;
    return !(*m_variable == before);
  }

 private:
  T m_own;
  T* m_variable;
};
