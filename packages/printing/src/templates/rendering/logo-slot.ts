import { ELK_TARN_LOGO_HEX, ELM_COVE_LOGO_B_HEX } from '../../labels/cannabis/brandings';
import type { PrintAsset, PrintBox } from '../template.types';
import { placeRaster, resizePrintRaster, rotatePrintRaster, type Rotation } from './raster';

/** Where a branded label has its logo, and how it lies. */
export interface LogoSlot extends PrintBox {
  readonly rotation: Rotation;
}

function rotationOf(hex: string, branding: string | undefined): Rotation | null {
  if (branding === 'corbelle-elm-cove') return hex === ELM_COVE_LOGO_B_HEX ? 180 : null;
  if (branding === 'elk-tarn') return hex === ELK_TARN_LOGO_HEX ? 0 : 270;
  return null;
}

/** None where the label has a second picture: the wrong one might be overwritten. */
export function legacyLogoSlot(zpl: string, branding: string | undefined): LogoSlot | null {
  const [field, ...others] = zpl.matchAll(/\^FO(\d+),(\d+)\^GFA,(\d+),\d+,(\d+),([\dA-Fa-f]+)\^FS/g);
  if (!field || others.length > 0) return null;
  const [, x, y, bytes, rowBytes, hex = ''] = field;
  const rotation = rotationOf(hex.toUpperCase(), branding);
  if (rotation === null) return null;
  return {
    x: Number(x),
    y: Number(y),
    width: Number(rowBytes) * 8,
    height: Number(bytes) / Number(rowBytes),
    rotation,
  };
}

/** The logo keeps its proportions, and stands in the middle of the slot. */
export function refillLogoSlot(zpl: string, slot: LogoSlot, asset: PrintAsset): string {
  // In whole numbers, so that the side that fills the slot isn't a dot short by rounding.
  const [room, side] =
    slot.width * asset.height <= slot.height * asset.width ? [slot.width, asset.width] : [slot.height, asset.height];
  const fitted = (dots: number) => Math.max(1, Math.floor((dots * room) / side));
  const logo = resizePrintRaster(asset, fitted(asset.width), fitted(asset.height));
  const centred = {
    ...slot,
    x: Math.floor((slot.width - logo.width) / 2),
    y: Math.floor((slot.height - logo.height) / 2),
  };
  const { hex } = rotatePrintRaster(placeRaster(logo, centred), slot.rotation);
  return zpl.replace(/(\^GFA,\d+,\d+,\d+,)[\dA-Fa-f]+(?=\^FS)/, (_, head: string) => head + hex);
}
