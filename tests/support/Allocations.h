#pragma once
#include <cstdlib>
#include <new>

/// The number of memory allocations of this program. Only one source file of a program may include this.
inline size_t allocations = 0;

#ifndef __SANITIZE_ADDRESS__  // AddressSanitizer replaces the same functions
// Not inline: GCC warns when it inlines only one of them.
[[gnu::noinline]] void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size ? size : 1)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }
#endif
