import { device } from '../platform';
import { isDocumentCancelled } from './cancellation';
import type { PickDocumentOptions, PickedFile } from './documents.types';
import { MAX_DOCUMENT_BYTES } from './limits';

const MAX_LOGO_BYTES = 5_242_880;

export interface PickedDocument {
  readonly filename: string;
  readonly mimeType: string;
  /** A base64 data URL, or the `uri` when the device gave no content. */
  readonly data: string;
  readonly uri?: string;
  readonly size?: number;
}

export interface PickedLogo {
  readonly filename: string;
  readonly data: string;
  readonly mimeType: 'image/png' | 'image/jpeg';
  readonly size: number;
}

function nullWhenCancelled(error: unknown): null {
  if (isDocumentCancelled(error)) return null;
  throw error;
}

function isLogo(file: PickedFile | null): file is PickedLogo {
  const { filename, data = '', mimeType, size = 0 } = file ?? {};
  return (
    Boolean(filename) &&
    /^data:image\/(png|jpeg);base64,/.test(data) &&
    (mimeType === 'image/png' || mimeType === 'image/jpeg') &&
    size > 0 &&
    size <= MAX_LOGO_BYTES
  );
}

async function takePhoto(): Promise<PickedFile | null> {
  const { documents, permissions } = device;
  if (!documents.takePhoto) throw new Error('Taking photos requires an updated native mobile build.');
  if ((await permissions.request('camera')) !== 'granted') {
    throw new Error('Allow camera access in device settings to take a product photo.');
  }
  return documents.takePhoto().catch(nullWhenCancelled);
}

async function pickLogoImage(): Promise<PickedLogo | null> {
  const { documents } = device;
  if (!documents.pickLogoImage) throw new Error('Logo upload requires an updated native mobile build.');
  return documents.pickLogoImage().then((file) => {
    if (!isLogo(file)) throw new Error('Select a PNG or JPEG logo of 5 MB or smaller.');
    return file;
  }, nullWhenCancelled);
}

async function pickDocument(options: PickDocumentOptions = {}): Promise<PickedDocument> {
  const { documents } = device;
  if (!documents.pickDocument) {
    throw new Error(
      'Native document picker is unavailable in this build. Rebuild the mobile app with BrivelDocumentPicker enabled.',
    );
  }
  const { maxBytes = MAX_DOCUMENT_BYTES, mimeTypes } = options;
  if (!Number.isInteger(maxBytes) || maxBytes < 1 || maxBytes > MAX_DOCUMENT_BYTES) {
    throw new Error('Invalid document byte limit.');
  }

  const file = await (documents.pickDocumentWithOptions?.({ maxBytes, mimeTypes }) ?? documents.pickDocument());
  const { filename, mimeType, data, uri, size } = file ?? {};
  // Base64 takes four characters for three bytes; 256 more leave room for the data URL's head.
  const isTooLarge = (size ?? 0) > maxBytes || (data?.length ?? 0) > Math.ceil(maxBytes / 3) * 4 + 256;
  // A video has its own, higher limit where it is uploaded.
  if (isTooLarge && mimeType !== 'video/mp4')
    throw new Error('The selected document exceeds the permitted byte limit.');

  const content = data || uri;
  if (!content || !filename) throw new Error('The selected document could not be read.');
  return { filename, mimeType: mimeType?.trim() ? mimeType : 'application/octet-stream', data: content, uri, size };
}

/**
 * Photos, logos and files, checked against their limits; a refusal is a sentence to show as it stands. Backing out
 * gives null, except of `pickDocument`, which passes the cancellation on (`isDocumentCancelled`).
 */
export const nativeDocumentPicker = { takePhoto, pickLogoImage, pickDocument };
