/*
 * Compares a value with a list whose items take its type.
 */
#pragma once

#include <algorithm>
#include <initializer_list>
#include <type_traits>

template <class T>
bool isOneOf(const T& value, std::initializer_list<std::type_identity_t<T>> values) {
  return std::ranges::find(values, value) != values.end();
}
