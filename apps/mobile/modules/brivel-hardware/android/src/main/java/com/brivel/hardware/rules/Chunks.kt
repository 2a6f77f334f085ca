package com.brivel.hardware.rules

/** Small, so that a time limit for each tells a printer that has stopped from one that prints a long picture. */
private const val CHUNK_BYTES = 4096

/** `write` answers how many bytes it took. False as soon as it takes none. */
fun writeInChunks(size: Int, write: (offset: Int, length: Int) -> Int): Boolean {
  var offset = 0
  while (offset < size) {
    val taken = write(offset, minOf(CHUNK_BYTES, size - offset))
    if (taken <= 0) return false
    offset += taken
  }
  return true
}
