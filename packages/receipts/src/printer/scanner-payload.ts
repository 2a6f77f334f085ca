// The bytes of a barcode scanner that hangs on a Star printer.

export const MAX_SCAN_CHARACTERS = 4096;

const SYMBOLOGY_IDENTIFIER = /^\][A-Za-z]\d/;

const scannedText = (bytes: ArrayLike<number>) => new TextDecoder().decode(Uint8Array.from(bytes)).replaceAll('\0', '');
const isDriverLicence = (text: string) => text.trimStart().startsWith('@') || text.includes('ANSI ');

function scansOf(text: string): string[] {
  // The line breaks of a licence separate its fields, not scans.
  if (isDriverLicence(text.trim())) return [text.trim()];
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim().replace(SYMBOLOGY_IDENTIFIER, ''))
    .filter(Boolean);
}

export function decodeStarScannerPayload(bytes: ArrayLike<number>): string[] {
  return scansOf(scannedText(bytes));
}

/** Gathers scans that arrive in pieces. A licence has no end mark, so it waits for `flush`. */
export class StarScannerPayloadDecoder {
  private buffer = '';

  push(bytes: ArrayLike<number>): string[] {
    this.buffer += scannedText(bytes);
    if (this.buffer.length > MAX_SCAN_CHARACTERS) this.reset();
    return /[\r\n]/.test(this.buffer) && !isDriverLicence(this.buffer) ? this.flush() : [];
  }

  flush(): string[] {
    const scans = scansOf(this.buffer);
    this.reset();
    return scans;
  }

  reset(): void {
    this.buffer = '';
  }
}
