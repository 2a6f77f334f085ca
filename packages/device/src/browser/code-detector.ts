import { BarcodeDetector, prepareZXingModule, type BarcodeFormat } from 'barcode-detector/ponyfill';
import readerAddress from 'zxing-wasm/reader/zxing_reader.wasm?url';
import type { CameraCode, CameraFormat } from '../camera/camera.types';
import { readServedPage } from './served-page';

const DETECTOR_NAMES: Record<CameraFormat, BarcodeFormat> = {
  'ean-13': 'ean_13',
  'ean-8': 'ean_8',
  'qr-code': 'qr_code',
  'code-128': 'code_128',
  'code-39': 'code_39',
  'upc-a': 'upc_a',
  'upc-e': 'upc_e',
  'pdf-417': 'pdf417',
};

export async function createCodeDetector(formats: readonly CameraFormat[]) {
  // Our own copy, or the library would ask the internet; by the real `fetch`, as the demo answers the global one.
  const reply = await readServedPage().entryPoints.fetch(readerAddress);
  if (!reply.ok) throw new Error('The barcode reader could not be loaded.');
  const overrides = { wasmBinary: await reply.arrayBuffer() };
  await prepareZXingModule({ overrides, equalityFn: (earlier) => 'wasmBinary' in earlier, fireImmediately: true });

  const detector = new BarcodeDetector({ formats: formats.map((format) => DETECTOR_NAMES[format]) });
  return async (video: HTMLVideoElement): Promise<CameraCode[]> =>
    (await detector.detect(video)).flatMap(({ rawValue, format: found }) =>
      formats.filter((format) => DETECTOR_NAMES[format] === found).map((format) => ({ value: rawValue, format })),
    );
}
