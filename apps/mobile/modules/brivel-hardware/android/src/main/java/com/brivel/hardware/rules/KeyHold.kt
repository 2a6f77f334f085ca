package com.brivel.hardware.rules

/**
 * Which keys are kept from the screen. That must be answered at once, so it can't be left to the script, which finds
 * the scans in the same keys a moment later.
 */
class KeyHold(
  private val barcodes: Boolean,
  private val licenses: Boolean,
  private val burstGapMs: Long,
  private val licenseGapMs: Long,
) {
  private var lastAt: Long? = null
  private var lastCharacter: Char? = null
  private var isInLicense = false

  /** `character` is null for a key that types no plain one. */
  fun holds(character: Char?, timeMs: Long, isInField: Boolean): Boolean {
    val gap = lastAt?.let { timeMs - it } ?: Long.MAX_VALUE
    // A licence begins with "@" and a line break. The "@" itself can't be told from an e-mail address's, and passes.
    val beginsLicense = lastCharacter == '@' && character == null && gap <= burstGapMs
    isInLicense = beginsLicense || (isInLicense && gap <= licenseGapMs)
    lastAt = timeMs
    lastCharacter = character

    if (licenses && isInLicense) return true
    // A scanner's Enter, or a blank in its text, would press whatever button has the focus.
    return barcodes && !isInField && (isInLicense || gap <= burstGapMs)
  }
}
