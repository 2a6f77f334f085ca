import { DEFAULT_RECEIPT_LAYOUT_V1 } from '@brivel/receipts';
import { DEFAULT_LABEL_STOCK_PROFILE } from '../labels';
import { drawBitmap } from '../labels/zpl/bitmap';
import type { PrintAsset, PrintRevision, PrintSnapshot, PrintTemplateContext } from '../templates/template.types';
import { printAssetSha256, printTemplateHash } from '../templates/verification';

const CAPTURED = {
  version: 1,
  renderer: 'legacy-v1',
  bindings: 'cannabis-v1',
  transport: { targetKey: '["tcp","10.0.0.9",9100]' },
  provenance: { source: 'native-manager-reviewed', verification: 'pending' },
} as const;

export const LABEL_SETTINGS = {
  labelSize: '2.5x4',
  labelTextSize: 'normal',
  stockProfile: DEFAULT_LABEL_STOCK_PROFILE,
  tenantCompatibility: 'shop',
  modes: ['normal', 'barcode'],
};

export const LABEL_SNAPSHOT: PrintSnapshot = {
  ...CAPTURED,
  kind: 'LABEL',
  profile: {
    protocol: 'zpl',
    dpi: 203,
    widthDots: 508,
    heightDots: 812,
    supportsRaster: true,
    orientation: 'portrait',
  },
  label: LABEL_SETTINGS,
};

export const RECEIPT_SNAPSHOT: PrintSnapshot = {
  ...CAPTURED,
  kind: 'RECEIPT',
  profile: {
    protocol: 'escpos',
    dpi: 203,
    widthDots: 576,
    heightDots: 8000,
    paperWidthMm: 80,
    paperWidthChars: 48,
    supportsRaster: true,
  },
  receiptLayout: DEFAULT_RECEIPT_LAYOUT_V1,
};

/** Its top left quarter is black, so that every turn shows. */
export function sampleLogo(width = 16, height = 8): PrintAsset {
  const { hex } = drawBitmap(width, height, (row, column) => row < height / 2 && column < width / 2);
  const png = Buffer.from('a picture');
  return {
    id: 'ab'.repeat(32),
    width,
    height,
    converter: 'mono-threshold-v1',
    monoHex: hex,
    monoSha256: printAssetSha256(Buffer.from(hex, 'hex')),
    pngBase64: png.toString('base64'),
    pngSha256: printAssetSha256(png),
  };
}

export function revisionOf(snapshot: PrintSnapshot, id = 'revision-1'): PrintRevision {
  const snapshotJson = JSON.stringify(snapshot);
  const profileHash = printTemplateHash(JSON.stringify(snapshot.profile));
  return {
    id,
    templateId: 'template-1',
    checksum: printTemplateHash(snapshotJson),
    profileHash,
    snapshotJson,
    snapshot,
  };
}

export function templateOf(snapshot: PrintSnapshot, assets: PrintAsset[] = []): PrintTemplateContext {
  const revision = revisionOf(snapshot);
  const setup = {
    id: 'setup-1',
    storeId: 1,
    stationId: 1,
    kind: snapshot.kind,
    enrolled: true,
    templatesEnabled: true,
    activeRevisionId: revision.id,
    baseRevisionId: revision.id,
    version: 1,
    sourceFingerprint: revision.checksum,
    templates: [],
  };
  return { setup, revision, assets };
}
