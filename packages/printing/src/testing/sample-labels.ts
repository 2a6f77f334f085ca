import type { CannabisLabelContent, LabelContent, LabelJob, LabelStockProfile, StoredPrinter } from '../labels';
import { parseLabelStockProfile } from '../labels';

export const ZEBRA: StoredPrinter = { brand: 'Zebra', model: 'ZD421' };
export const NARROW_ZEBRA: StoredPrinter = { brand: 'Zebra', model: 'ZD410' };
export const GODEX: StoredPrinter = { brand: 'GoDEX', model: 'DT2x' };

export function flower(
  barcodeId = '1234567890123456',
  fields: Partial<CannabisLabelContent> = {},
): CannabisLabelContent {
  return {
    businessType: 'cannabis',
    name: 'Blue Dream Premium Flower',
    basicInfo: { restaurantName: 'High Desert Relief', licenseNumber: 'CCD-2024-0123' },
    productCannabisModel: {
      barcodeId,
      thc: 21.4,
      thcA: '0.8',
      cbd: '0.2',
      weight: '3.5',
      manufacturer: 'Mesa Cultivation',
      harvestDate: '2026-05-15',
      expirationDate: '2027-05-15',
    },
    ...fields,
  };
}

export function jobOn<Content extends LabelContent>(
  labelSize: string,
  content: Content,
  profile: Partial<LabelStockProfile> = {},
): LabelJob<Content> {
  return { labelSize, content, stockProfile: parseLabelStockProfile(profile) };
}

export const labelsIn = (zpl: string): string[] => zpl.split(/\n(?=\^XA)/);

export const textsIn = (zpl: string): string[] =>
  Array.from(zpl.matchAll(/\^A0[NB],\d+,\d+\^FD(.*?)\^FS/g), ([, text = '']) => text);
