import { expect, test } from 'vitest';
import { LABEL_SETTINGS, LABEL_SNAPSHOT, RECEIPT_SNAPSHOT, revisionOf, sampleLogo } from '../testing/sample-templates';
import { assertPrinterCompatible, validatePrintSnapshot } from './snapshot-rules';
import type { PrintAsset, PrintSnapshot, PrintTemplateBlock } from './template.types';
import { printTemplateHash, verifyPrintAsset, verifyPrintRevision } from './verification';

const BLOCK: PrintTemplateBlock = { id: 'b', type: 'text', x: 0, y: 0, width: 508, height: 30, fontSize: 0 };
const LOGO = { assetId: sampleLogo().id, x: 0, y: 0, width: 16, height: 8 };
const block = (change: Partial<PrintTemplateBlock>) => ({ blocks: [{ ...BLOCK, ...change }] });
const keyed = { ...LABEL_SETTINGS, printers: [{ zebraAPIKey: 'k' }] };

test.each<[Partial<PrintSnapshot>, string]>([
  [{ version: 2 }, 'Unsupported template version'],
  [{ transport: { targetKey: 'a\n' } }, 'Invalid printer target identity'],
  [{ profile: { ...LABEL_SNAPSHOT.profile, dpi: 200 } }, 'Invalid printable dimensions'],
  [{ profile: RECEIPT_SNAPSHOT.profile }, 'Label stock and modes required'],
  [{ kind: 'RECEIPT' }, 'Receipt layout required'],
  [{ logo: { ...LOGO, y: 805 } }, 'Logo exceeds printable bounds'],
  [{ blocks: Array.from({ length: 65 }, () => BLOCK) }, 'Too many template blocks'],
  [block({ width: 509 }), 'Block exceeds printable bounds'],
  [block({ x: Number.NaN }), 'Block exceeds printable bounds'],
  [block({ field: 'price' }), 'Unsupported field binding'],
  [block({ type: 'field' }), 'Field binding required'],
  [block({ fontSize: Number.NaN }), 'Invalid font size'],
  [block({ text: 'a\tb' }), 'Control characters cannot be printed'],
  [{ label: keyed }, 'Credentials cannot be stored in templates'],
  [{ blocks: Array.from({ length: 50 }, () => ({ ...BLOCK, text: 'x'.repeat(2000) })) }, 'Snapshot too large'],
])('broken rule %# is named', (change, message) => {
  const sound = { ...LABEL_SNAPSHOT, logo: LOGO, blocks: [BLOCK] };
  validatePrintSnapshot(sound);
  expect(() => validatePrintSnapshot({ ...sound, ...change })).toThrow(message);
});

test('a printer must be the same in every measure, and draw pictures only for a logo', () => {
  const textOnly = { ...RECEIPT_SNAPSHOT.profile, supportsRaster: false };
  assertPrinterCompatible(RECEIPT_SNAPSHOT, textOnly);
  expect(() => assertPrinterCompatible({ ...RECEIPT_SNAPSHOT, logo: LOGO }, textOnly)).toThrow(
    'Printer profile changed',
  );
  expect(() => assertPrinterCompatible(RECEIPT_SNAPSHOT, { ...textOnly, paperWidthChars: 42 })).toThrow(
    'Printer profile changed',
  );
});

test('a revision is the stored one to the order of its fields', () => {
  expect(printTemplateHash('abc')).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad');
  expect(printTemplateHash('a\uD800')).toBe(printTemplateHash('a\uFFFD'));
  const revision = revisionOf(LABEL_SNAPSHOT);
  const { version, ...rest } = LABEL_SNAPSHOT;
  verifyPrintRevision(revision);
  expect(() => verifyPrintRevision({ ...revision, snapshot: { ...rest, version } })).toThrow(
    'Cached printing snapshot changed',
  );
  expect(() => verifyPrintRevision({ ...revision, snapshotJson: `${revision.snapshotJson} ` })).toThrow(
    'checksum mismatch',
  );
});

test.each<[Partial<PrintAsset>, string]>([
  [{ width: 4097 }, 'Invalid cached logo dimensions'],
  [{ width: 8 }, 'Invalid cached thermal image'],
  [{ monoHex: '00'.repeat(16) }, 'Cached thermal logo checksum mismatch'],
  [{ pngBase64: 'abc' }, 'Invalid cached image encoding'],
  [{ pngBase64: 'abcd' }, 'Cached logo checksum mismatch'],
])('a logo with %o is refused', (change, message) => {
  expect(() => verifyPrintAsset({ ...sampleLogo(), ...change })).toThrow(message);
});
