/** Imported for what it does, before anything large is made: later it would change nothing. */
import koffi from 'koffi';

const M_TRIM_THRESHOLD = -1;
const M_MMAP_THRESHOLD = -3;
const M_ARENA_MAX = -8;

try {
  const set = koffi.load('libc.so.6').func('int mallopt(int which, int value)');
  // Else each thread keeps what it once needed, and what is freed between other things stays.
  set(M_ARENA_MAX, 1);
  set(M_MMAP_THRESHOLD, 64 * 1024);
  set(M_TRIM_THRESHOLD, 128 * 1024);
} catch {
  // Another C library, which has no such choice.
}
