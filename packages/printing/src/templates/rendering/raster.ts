import { isWholeBetween } from '@brivel/core/values';
import { bytesPerRow, dotsOf, drawBitmap, isWholeHex, quarterTurned, type Bitmap } from '../../labels/zpl/bitmap';
import type { PrintAsset, PrintBox, PrintTemplateContext } from '../template.types';
import { isSupportedLogo } from '../verification';

/** Clockwise. */
export type Rotation = 0 | 180 | 270;

export interface PlacedLogo extends PrintBox {
  readonly asset: PrintAsset;
}

export function logoOf({ revision, assets }: PrintTemplateContext): PlacedLogo | null {
  const { logo } = revision.snapshot;
  if (!logo) return null;
  const asset = assets.find(({ id }) => id === logo.assetId);
  if (!asset) throw new Error('Required logo asset is unavailable');
  if (!isSupportedLogo(asset)) throw new Error('Unsupported logo asset');
  return { ...logo, asset };
}

/** Each dot takes its nearest neighbour's. */
export function resizePrintRaster(asset: PrintAsset, width: number, height: number): Bitmap {
  if (!isWholeBetween(width, 1, 2400) || !isWholeBetween(height, 1, 8000)) throw new Error('Invalid raster dimensions');
  if (!isWholeHex(asset.monoHex)) throw new Error('Invalid monochrome asset');
  if (asset.monoHex.length !== bytesPerRow(asset.width) * asset.height * 2) throw new Error('Corrupt monochrome logo');
  const dot = dotsOf({ ...asset, hex: asset.monoHex });
  return drawBitmap(width, height, (row, column) =>
    dot(Math.floor((row * asset.height) / height), Math.floor((column * asset.width) / width)),
  );
}

export function rotatePrintRaster(raster: Bitmap, rotation: Rotation): Bitmap {
  if (rotation === 0) return raster;
  if (rotation === 180) return quarterTurned(quarterTurned(raster));
  if (raster.width !== raster.height) throw new Error('Rotated logo slot must be square');
  return quarterTurned(raster);
}

/** At (x, y) of a blank raster of that size. */
export function placeRaster(raster: Bitmap, { x, y, width, height }: PrintBox): Bitmap {
  const dot = dotsOf(raster);
  return drawBitmap(
    width,
    height,
    (row, column) =>
      row >= y && column >= x && row < y + raster.height && column < x + raster.width && dot(row - y, column - x),
  );
}
