import { sha256Namespace, sha256OfBytes } from '@brivel/core';
import { isWholeBetween } from '@brivel/core/values';
import { isPrinterBase64 } from '../hosted-receipts/strict-base64';
import { bytesOfHex, bytesPerRow, isWholeHex } from '../labels/zpl/bitmap';
import { decodePrintBase64 } from '../transports/print-base64';
import { MAX_SNAPSHOT_CHARACTERS } from './snapshot-rules';
import type { PrintAsset, PrintRevision } from './template.types';

export const PRINT_LOGO_MAX_BYTES = 5_242_880;
export const PRINT_LOGO_MAX_DIMENSION = 4096;
const MAX_LOGO_BASE64 = Math.ceil(PRINT_LOGO_MAX_BYTES / 3) * 4;

export const printAssetSha256 = sha256OfBytes;

/** Of the text as UTF-8, in which half a surrogate pair becomes the replacement character. */
export const printTemplateHash = (text: string): string => sha256Namespace(text.replace(/[\uD800-\uDFFF]/gu, '\uFFFD'));

export function isSupportedLogo({ width, height, converter }: PrintAsset): boolean {
  return (
    converter === 'mono-threshold-v1' &&
    [width, height].every((dots) => isWholeBetween(dots, 1, PRINT_LOGO_MAX_DIMENSION))
  );
}

export function verifyPrintAsset(asset: PrintAsset): void {
  const { width, height, monoHex, pngBase64 } = asset;
  if (!isSupportedLogo(asset)) throw new Error('Invalid cached logo dimensions');
  if (!isWholeHex(monoHex) || monoHex.length !== bytesPerRow(width) * height * 2)
    throw new Error('Invalid cached thermal image');
  if (printAssetSha256(bytesOfHex(monoHex)) !== asset.monoSha256) {
    throw new Error('Cached thermal logo checksum mismatch; reconnect to download it again');
  }
  if (pngBase64.length > MAX_LOGO_BASE64 || !isPrinterBase64(pngBase64))
    throw new Error('Invalid cached image encoding');
  if (printAssetSha256(decodePrintBase64(pngBase64)) !== asset.pngSha256) {
    throw new Error('Cached logo checksum mismatch; reconnect to download it again');
  }
}

function rewritten(json: string): string {
  try {
    return JSON.stringify(JSON.parse(json));
  } catch (cause) {
    throw new Error('Invalid cached printing revision', { cause });
  }
}

export function verifyPrintRevision({ snapshotJson, checksum, snapshot }: PrintRevision): void {
  if (snapshotJson.length > MAX_SNAPSHOT_CHARACTERS || printTemplateHash(snapshotJson) !== checksum) {
    throw new Error('Printing revision checksum mismatch; reconnect before printing');
  }
  if (rewritten(snapshotJson) !== JSON.stringify(snapshot)) {
    throw new Error('Cached printing snapshot changed; reconnect before printing');
  }
}
