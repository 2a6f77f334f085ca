/*
 * Describes print jobs for a Star printer as a list of operations and checks a value of unknown
 * shape before it is treated as one. The validator first checks the list and the total size, then
 * passes the operations in order to `faultOf`, which answers with a message or null. The first
 * message is thrown, and a normal return narrows the caller's value to the document type.
 */
import { asRecord, isWholeBetween } from '@brivel/core/values';

export type StarLabelOperation =
  | { readonly type: 'text'; readonly value: string }
  | { readonly type: 'align'; readonly value: 'left' | 'center' | 'right' }
  | { readonly type: 'bold'; readonly value: boolean }
  | { readonly type: 'size'; readonly width: number; readonly height: number }
  | { readonly type: 'feed'; readonly lines: number }
  | { readonly type: 'barcode'; readonly value: string; readonly height: number; readonly dots: number }
  | { readonly type: 'qr'; readonly value: string; readonly cellSize: number }
  | { readonly type: 'cut' };

/** A label or a rendered receipt for a Star printer. The hosted register sends these too, so check before printing. */
export interface StarLabelDocument {
  readonly operations: readonly StarLabelOperation[];
}

const MAX_OPERATIONS = 500;
/**
 * Counted in characters of the JSON text, not in bytes.
 */
const MAX_DOCUMENT_CHARACTERS = 1_048_576;

// A control character in a text or a code would reach the printer as a command, such as the drawer's pulse.
// oxlint-disable-next-line no-control-regex
const CONTROL = /[\u0000-\u001f\u007f]/;

/**
 * Tabs and line feeds are taken out before the test, so they are allowed; a carriage return is
 * still refused. Empty text passes.
 */
const isText = (value: unknown) =>
  typeof value === 'string' && value.length <= 65_536 && !CONTROL.test(value.replace(/[\t\n]/g, ''));

/**
 * Stricter than text: a code must not be empty, and tabs and line feeds are refused too.
 */
const isCode = (value: unknown, longest: number) =>
  typeof value === 'string' && isWholeBetween(value.length, 1, longest) && !CONTROL.test(value);

export const isLabelBarcode = (value: unknown): boolean => isCode(value, 128);

function faultOf(operation: unknown): string | null {
  const { type, value, width, height, lines, dots, cellSize } = asRecord(operation);
  switch (type) {
    case 'text':
      return isText(value) ? null : 'Invalid Star label text';
    case 'align':
      return value === 'left' || value === 'center' || value === 'right' ? null : 'Invalid alignment';
    case 'bold':
      return typeof value === 'boolean' ? null : 'Invalid bold';
    case 'size':
      return isWholeBetween(width, 1, 4) && isWholeBetween(height, 1, 4) ? null : 'Invalid font size';
    case 'feed':
      return isWholeBetween(lines, 0, 20) ? null : 'Invalid feed';
    case 'barcode':
      return isLabelBarcode(value) && isWholeBetween(height, 1, 100) && isWholeBetween(dots, 1, 4)
        ? null
        : 'Invalid barcode';
    case 'qr':
      return isCode(value, 4096) && isWholeBetween(cellSize, 1, 16) ? null : 'Invalid QR';
    case 'cut':
      return null;
    default:
      return 'Unsupported Star label operation';
  }
}

/** Throws for the first fault. */
export function validateStarLabelDocument(document: unknown): asserts document is StarLabelDocument {
  const { operations } = asRecord(document);
  // The array test must come before `length` is read, and an overlong list is refused before the
  // document is serialised. The total limit matters beside the limit on one text: sixteen texts of
  // 65,536 characters already exceed it once the JSON around them is counted.
  if (
    !Array.isArray(operations) ||
    !isWholeBetween(operations.length, 1, MAX_OPERATIONS) ||
    JSON.stringify(document).length > MAX_DOCUMENT_CHARACTERS
  ) {
    throw new Error('Invalid Star label document');
  }
  for (const operation of operations) {
    const fault = faultOf(operation);
    if (fault) throw new Error(fault);
  }
}
