import { clamp } from '@brivel/core/values';
import { ESC, GS, LF } from './commands';

export const QR_CODE_LINE_PREFIX = '[QR:';
const MAX_QR_BYTES = 4096;

/** The line that stands for a QR code in receipt text. It must not be indented or aligned. */
export function buildQrCodeLine(data: string): string {
  return `${QR_CODE_LINE_PREFIX}${data}]`;
}

/** For free text: at the start of a line a marker would print as a code, and swallow everything up to the next "]". */
export function defuseQrMarkers(text: string): string {
  return text.replaceAll(QR_CODE_LINE_PREFIX, '[QR :');
}

export function parseQrCodeLine(line: string): string | null {
  const text = line.trim();
  if (!text.startsWith(QR_CODE_LINE_PREFIX) || !text.endsWith(']')) return null;
  return text.slice(QR_CODE_LINE_PREFIX.length, -1).trim() || null;
}

function qrBytes(data: string): Uint8Array {
  const bytes = new TextEncoder().encode(data);
  if (bytes.length > MAX_QR_BYTES) throw new Error('Receipt QR data exceeds the supported byte budget.');
  return bytes;
}

const lowByteFirst = (length: number) => [length & 0xff, length >> 8];

export function buildEscPosQrCodeSegment(data: string, size = 6): Uint8Array {
  const command = (body: number[]) => [GS, 40, 107, ...lowByteFirst(body.length + 1), 49, ...body];
  return Uint8Array.from([
    ...command([65, 50, 0]), // model 2
    ...command([67, clamp(size, 3, 16)]), // module size
    ...command([69, 49]), // error correction M
    ...command([80, 48, ...qrBytes(data)]), // store
    ...command([81, 48]), // print
    LF,
    LF,
  ]);
}

export function buildStarQrCodeSegment(data: string, size = 6): Uint8Array {
  const bytes = qrBytes(data);
  const command = (body: number[]) => [ESC, GS, 121, ...body];
  return Uint8Array.from([
    ...command([83, 48, 2]), // model 2
    ...command([83, 49, 1]), // error correction M
    ...command([83, 50, clamp(size, 3, 8)]), // cell size
    ...command([68, 49, 0, ...lowByteFirst(bytes.length), ...bytes]), // store
    ...command([80]), // print
    LF,
    LF,
  ]);
}
