import { isLicenseText, mayBecomeLicense } from '@brivel/device';
import { decodeStarScannerPayload, MAX_SCAN_CHARACTERS } from '@brivel/receipts';

/**
 * Gathers the pieces in which the scanner on a printer reports. A scan ends with its line, but a licence has lines of its
 * own, and waits for `flush`.
 */
export class StarScannerPayloadDecoder {
  // Not as text: a piece may end in the middle of a character.
  private bytes: number[] = [];

  push(bytes: ArrayLike<number>): string[] {
    this.bytes.push(...Array.from(bytes));
    if (this.text().length > MAX_SCAN_CHARACTERS) this.reset();
    return /[\r\n]/.test(this.text()) && !this.mayBecomeLicense() ? this.flush() : [];
  }

  mayBecomeLicense(): boolean {
    return mayBecomeLicense(this.text());
  }

  flush(): string[] {
    const { bytes } = this;
    const text = this.text().trim();
    this.reset();
    return isLicenseText(text) ? [text] : decodeStarScannerPayload(bytes);
  }

  reset(): void {
    this.bytes = [];
  }

  private text(): string {
    return new TextDecoder().decode(Uint8Array.from(this.bytes)).replaceAll('\0', '');
  }
}
