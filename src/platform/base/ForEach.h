#pragma once

// FOR_EACH(macro, fixed, a, b, ...) expands to macro(fixed, a) macro(fixed, b) ... for up to about 300 names.

#define FOR_EACH(macro, fixed, ...) __VA_OPT__(FOR_EACH_EXPAND(FOR_EACH_1(macro, fixed, __VA_ARGS__)))
// Each scan of the preprocessor handles eight names. With fewer, long lists would need more scans, and compiling would
// take longer.
#define FOR_EACH_1(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_2(macro, fixed, __VA_ARGS__))
#define FOR_EACH_2(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_3(macro, fixed, __VA_ARGS__))
#define FOR_EACH_3(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_4(macro, fixed, __VA_ARGS__))
#define FOR_EACH_4(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_5(macro, fixed, __VA_ARGS__))
#define FOR_EACH_5(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_6(macro, fixed, __VA_ARGS__))
#define FOR_EACH_6(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_7(macro, fixed, __VA_ARGS__))
#define FOR_EACH_7(macro, fixed, first, ...) macro(fixed, first) __VA_OPT__(FOR_EACH_8(macro, fixed, __VA_ARGS__))
#define FOR_EACH_8(macro, fixed, first, ...) \
  macro(fixed, first) __VA_OPT__(FOR_EACH_AGAIN FOR_EACH_PARENTHESES(macro, fixed, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_1
#define FOR_EACH_PARENTHESES ()
#define FOR_EACH_EXPAND(...) FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(FOR_EACH_EXPAND2(__VA_ARGS__)))
#define FOR_EACH_EXPAND2(...) FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(FOR_EACH_EXPAND1(__VA_ARGS__)))
#define FOR_EACH_EXPAND1(...) FOR_EACH_EXPAND0(FOR_EACH_EXPAND0(FOR_EACH_EXPAND0(__VA_ARGS__)))
#define FOR_EACH_EXPAND0(...) __VA_ARGS__
