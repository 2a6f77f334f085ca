import { isRecord, isWholeBetween } from '@brivel/core/values';
import { isLabelSize } from '../labels/stock/label-stock';
import type { PrintBox, PrinterProfile, PrintSnapshot, PrintTemplateBlock } from './template.types';

/** The values that a block may print. A label knows the first thirteen, a receipt the last four. */
export const PRINT_TEMPLATE_BINDINGS = [
  'productName',
  'barcode',
  'thc',
  'thca',
  'cbd',
  'cbda',
  'weight',
  'manufacturer',
  'lotNumber',
  'harvestDate',
  'expirationDate',
  'seller',
  'retailLicense',
  'employee',
  'total',
] as const;
export const PRINT_BLOCK_TYPES = ['text', 'field', 'barcode', 'qr', 'separator'] as const;
export const MAX_PRINT_BLOCKS = 64;
export const MAX_BLOCK_CHARACTERS = 2000;
export const MAX_SNAPSHOT_CHARACTERS = 100_000;
export const DEFAULT_BLOCK_FONT = 18;

// oxlint-disable-next-line no-control-regex
const CONTROL_CHARACTER = /[\u0000-\u001f\u007f]/;
const COMPARED_FIELDS = [
  'protocol',
  'dpi',
  'widthDots',
  'heightDots',
  'orientation',
  'paperWidthMm',
  'paperWidthChars',
] as const;

function demand(holds: unknown, otherwise: string): asserts holds {
  if (!holds) throw new Error(otherwise);
}

const isAmong = (value: unknown, choices: readonly unknown[]) => choices.includes(value);
const isText = (value: unknown, most: number) => typeof value === 'string' && value.length > 0 && value.length <= most;

function liesWithin({ x, y, width, height }: PrintBox, { widthDots, heightDots }: PrinterProfile): boolean {
  const spans = (start: number, size: number, room: number) =>
    isWholeBetween(start, 0, room) && isWholeBetween(size, 1, room - start);
  return spans(x, width, widthDots) && spans(y, height, heightDots);
}

function namesCredential(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(namesCredential);
  return (
    isRecord(value) &&
    Object.entries(value).some(([name, inner]) => /apikey|password|token|secret/i.test(name) || namesCredential(inner))
  );
}

function validateBlock(block: PrintTemplateBlock, profile: PrinterProfile): void {
  demand(isRecord(block) && block.id && isAmong(block.type, PRINT_BLOCK_TYPES), 'Invalid template block');
  const { type, field, text, fontSize } = block;
  demand(liesWithin(block, profile), 'Block exceeds printable bounds');
  demand(!field || isAmong(field, PRINT_TEMPLATE_BINDINGS), 'Unsupported field binding');
  demand(field || type !== 'field', 'Field binding required');
  demand(!text || isText(text, MAX_BLOCK_CHARACTERS), 'Block text too long');
  demand(fontSize == null || fontSize === 0 || isWholeBetween(fontSize, 12, 80), 'Invalid font size');
  demand(!text || !CONTROL_CHARACTER.test(text), 'Control characters cannot be printed');
}

/** Throws the first rule that is broken. Snapshots come from the service and the cache, so no field is taken on trust. */
export function validatePrintSnapshot(snapshot: PrintSnapshot): void {
  const { version, renderer, bindings, transport, profile, kind, label, logo } = snapshot;
  demand(
    version === 1 && isAmong(renderer, ['legacy-v1', 'structured-v1']) && bindings === 'cannabis-v1',
    'Unsupported template version',
  );
  demand(
    !transport || (isText(transport.targetKey, 300) && !CONTROL_CHARACTER.test(transport.targetKey)),
    'Invalid printer target identity',
  );
  demand(
    profile && isAmong(profile.protocol, ['zpl', 'escpos', 'starline', 'airprint']),
    'Unsupported printer protocol',
  );
  const hasArea = isWholeBetween(profile.widthDots, 128, 2400) && isWholeBetween(profile.heightDots, 128, 8000);
  demand(hasArea && isAmong(profile.dpi, [203, 300]), 'Invalid printable dimensions');

  if (kind === 'LABEL') {
    const hasModes = Array.isArray(label?.modes) && label.modes.length > 0;
    demand(profile.protocol === 'zpl' && isLabelSize(label?.labelSize) && hasModes, 'Label stock and modes required');
  } else {
    demand(
      kind === 'RECEIPT' && profile.protocol !== 'zpl' && snapshot.receiptLayout?.version === 1,
      'Receipt layout required',
    );
  }
  if (logo) {
    demand(/^[\da-f]{64}$/.test(logo.assetId) && liesWithin(logo, profile), 'Logo exceeds printable bounds');
    demand(profile.supportsRaster, 'Printer does not support images');
  }

  const blocks = snapshot.blocks ?? [];
  demand(blocks.length <= MAX_PRINT_BLOCKS, 'Too many template blocks');
  for (const block of blocks) validateBlock(block, profile);
  demand(!namesCredential(snapshot), 'Credentials cannot be stored in templates');
  demand(JSON.stringify(snapshot).length <= MAX_SNAPSHOT_CHARACTERS, 'Snapshot too large');
}

/** The way to the printer is not compared here: each caller has its own words for that. */
export function assertPrinterCompatible(snapshot: PrintSnapshot, live: PrinterProfile): void {
  validatePrintSnapshot(snapshot);
  const isSame = COMPARED_FIELDS.every((field) => snapshot.profile[field] === live[field]);
  // Often only the label size was chosen differently, which a new test wouldn't cure.
  const stock = snapshot.label ? `. This template is for ${snapshot.label.labelSize} labels.` : '';
  demand(
    isSame && (!snapshot.logo || live.supportsRaster),
    `Printer profile changed; test this setup before printing${stock}`,
  );
}
