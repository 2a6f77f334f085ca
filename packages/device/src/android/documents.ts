import { getDocumentAsync } from 'expo-document-picker';
import { Directory, File, Paths } from 'expo-file-system';
import { launchCameraAsync } from 'expo-image-picker';
import { printAsync } from 'expo-print';
import { shareAsync } from 'expo-sharing';
import { documentCancelled } from '../documents/cancellation';
import type { Documents, PickDocumentOptions, PickedFile } from '../documents/documents.types';
import { MAX_DOCUMENT_BYTES } from '../documents/limits';
import { checkPrintCacheKey } from '../documents/print-cache-key';

/** Below 1 the camera's picture is packed again, which keeps a large sensor's within the upload's limit. */
const PHOTO_QUALITY = 0.8;

async function readPicked(uri: string, filename: string, mimeType: string, maxBytes: number): Promise<PickedFile> {
  const file = new File(uri);
  const { size } = file;
  // A larger one is refused by its size or, as a video, uploaded from its address.
  const data = size <= maxBytes ? `data:${mimeType};base64,${await file.base64()}` : undefined;
  return { filename, mimeType, size, data, uri };
}

async function pick({ mimeTypes = [], maxBytes = MAX_DOCUMENT_BYTES }: PickDocumentOptions): Promise<PickedFile> {
  const type = mimeTypes.length > 0 ? [...mimeTypes] : '*/*';
  const chosen = (await getDocumentAsync({ type, copyToCacheDirectory: true })).assets?.[0];
  if (!chosen) throw documentCancelled();
  return readPicked(chosen.uri, chosen.name, chosen.mimeType ?? 'application/octet-stream', maxBytes);
}

async function takePhoto(): Promise<PickedFile> {
  const photo = (await launchCameraAsync({ mediaTypes: ['images'], quality: PHOTO_QUALITY })).assets?.[0];
  if (!photo) throw documentCancelled();
  return readPicked(photo.uri, photo.fileName ?? 'photo.jpg', photo.mimeType ?? 'image/jpeg', MAX_DOCUMENT_BYTES);
}

// Not in the system's cache folder, which it may empty: a label's template is needed while offline.
const printCache = () => new Directory(Paths.document, 'print-cache');

async function writePrintCache(key: string, text: string): Promise<boolean> {
  const folder = printCache();
  const target = new File(folder, checkPrintCacheKey(key));
  folder.create({ idempotent: true });
  // Written beside it first, so that a kill leaves the old text, the new one or none, never half of one.
  const fresh = new File(folder, `${target.name}.new`);
  fresh.create({ overwrite: true });
  fresh.write(text);
  if (target.exists) target.delete();
  fresh.move(target);
  return true;
}

async function saveCsv(text: string, filename: string): Promise<void> {
  const file = new File(Paths.cache, filename.replace(/[^\w.-]/g, '_'));
  file.create({ overwrite: true });
  file.write(text);
  await shareAsync(file.uri, { mimeType: 'text/csv', dialogTitle: filename });
}

export const documents: Documents = {
  takePhoto,
  pickLogoImage: () => pick({ mimeTypes: ['image/png', 'image/jpeg'] }),
  pickDocument: () => pick({}),
  pickDocumentWithOptions: pick,
  async readPrintCache(key) {
    const file = new File(printCache(), checkPrintCacheKey(key));
    return file.exists ? file.text() : null;
  },
  writePrintCache,
  // The library names the job itself.
  printHtml: (html) => printAsync({ html }),
  saveCsv,
};
