import { decodeStarScannerPayload } from '@brivel/receipts';

const MAX_BUFFERED_CHARACTERS = 512;

/**
 * Gathers the pieces in which the scanner on a printer reports. Unlike the decoder of the receipts room it holds less,
 * and gives a licence at its first line break.
 */
export class StarScannerPayloadDecoder {
  private buffer = '';

  push(bytes: ArrayLike<number>): string[] {
    this.buffer += new TextDecoder().decode(Uint8Array.from(bytes)).replaceAll('\0', '');
    if (this.buffer.length > MAX_BUFFERED_CHARACTERS) this.reset();
    return /[\r\n]/.test(this.buffer) ? this.flush() : [];
  }

  flush(): string[] {
    const scans = decodeStarScannerPayload(new TextEncoder().encode(this.buffer));
    this.reset();
    return scans;
  }

  reset(): void {
    this.buffer = '';
  }
}
