#pragma once

// FOR_EACH(macro, fixed, a, b, ...) writes macro(fixed, a) macro(fixed, b) ... for up to about 300 names.

#define FOR_EACH(macro, fixed, ...) __VA_OPT__(FOR_EACH_EXPAND(FOR_EACH_STEP(macro, fixed, __VA_ARGS__)))
#define FOR_EACH_STEP(macro, fixed, first, ...) \
  macro(fixed, first) __VA_OPT__(FOR_EACH_AGAIN FOR_EACH_PARENTHESES(macro, fixed, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_STEP
#define FOR_EACH_PARENTHESES ()
#define FOR_EACH_EXPAND(...) FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(FOR_EACH_EXPAND3(__VA_ARGS__))))
#define FOR_EACH_EXPAND3(...) FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(__VA_ARGS__))))
#define FOR_EACH_EXPAND2(...) FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(__VA_ARGS__))))
#define FOR_EACH_EXPAND1(...) FOR_EACH_EXPAND0(FOR_EACH_EXPAND0(FOR_EACH_EXPAND0(FOR_EACH_EXPAND0(__VA_ARGS__))))
#define FOR_EACH_EXPAND0(...) __VA_ARGS__
