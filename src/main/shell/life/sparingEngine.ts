/**
 * For the engine of each of the program's processes. Of its three compilers the middle one keeps megabytes for itself after a
 * busy hour, and without it nothing here is slower.
 */
export const SPARING = '--no-maglev';
