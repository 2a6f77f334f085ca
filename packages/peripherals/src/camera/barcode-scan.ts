/*
 * Gives a camera scan its shape and translates barcode formats both ways between the app and the
 * camera, whose names differ in one case.
 */
import type { CameraFormat } from '@brivel/device/camera';

/** The camera's names, but for its "qr-code". */
export type BarcodeFormat = Exclude<CameraFormat, 'qr-code'> | 'qr';

export interface BarcodeScan {
  readonly barcode: string;
  readonly format: BarcodeFormat;
  readonly source: 'camera';
}

export const toCameraFormat = (format: BarcodeFormat): CameraFormat => (format === 'qr' ? 'qr-code' : format);
export const toBarcodeFormat = (format: CameraFormat): BarcodeFormat => (format === 'qr-code' ? 'qr' : format);
