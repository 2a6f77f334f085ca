import { asRecord, parseJson } from '@brivel/core/values';
import { multipartFileBody, type PickedDocument } from '@brivel/device';
import type { ApiPlatformAdapter } from '../client';

export type UploadFile = Pick<PickedDocument, 'filename'> & Partial<PickedDocument>;

const MB = 1024 * 1024;
const IMAGE_TYPES = ['image/jpeg', 'image/png', 'image/webp'];
const VIDEO_TYPE = 'video/mp4';

/** What one place takes, and the words in which it refuses the rest. */
export interface MediaRules {
  readonly types: readonly string[];
  /** Begins the sentence about a file that is too large. */
  readonly owner: string;
  readonly wrongType: string;
  readonly unavailable: string;
  readonly refusal: (reply: string, status: number) => string;
}

export const PRODUCT_MEDIA: MediaRules = {
  types: IMAGE_TYPES,
  owner: 'Product',
  wrongType: 'Choose a JPEG, PNG, or WebP image.',
  unavailable: 'The selected image is unavailable.',
  refusal(reply, status) {
    const { message, error, detail } = asRecord(parseJson(reply));
    const reason = [message, error, detail].find((text): text is string => typeof text === 'string' && !!text.trim());
    return reason || reply || `Product image upload failed (${status}).`;
  },
};

const boardMedia = (owner: string): MediaRules => ({
  types: [...IMAGE_TYPES, VIDEO_TYPE],
  owner,
  wrongType: 'Choose a JPEG, PNG, WebP, or MP4 file.',
  unavailable: 'The selected media file is unavailable.',
  refusal: (reply) => reply || `${owner} media upload failed.`,
});

export const PROMOTION_MEDIA = boardMedia('Promotion');
export const SLIDE_MEDIA = boardMedia('Menu board');

function checkedFilePart(file: UploadFile, rules: MediaRules) {
  const mimeType = file.mimeType?.toLowerCase() ?? '';
  if (!rules.types.includes(mimeType)) throw new Error(rules.wrongType);
  const [kind, mostMb] = mimeType === VIDEO_TYPE ? ['videos', 100] : ['images', 10];
  if ((file.size ?? 0) > mostMb * MB) throw new Error(`${rules.owner} ${kind} must be ${mostMb} MB or smaller.`);
  const source = file.uri || file.data;
  if (!source) throw new Error(rules.unavailable);
  return { name: 'file', source, filename: file.filename, mimeType };
}

/** Gives the stored file's address. It goes past the client, which speaks JSON and would send a file again and again. */
export async function uploadMedia(
  adapter: ApiPlatformAdapter,
  path: string,
  file: UploadFile,
  rules: MediaRules,
): Promise<string> {
  const part = checkedFilePart(file, rules);
  // Before the file is read: the path names a product of this business, whoever is signed in afterwards.
  const address = adapter.getBaseUrl() + path;
  const { bearerToken, tenantName } = adapter.getSession() ?? {};
  const { body, contentType } = await multipartFileBody(part);

  const headers: Record<string, string> = { 'Content-Type': contentType };
  if (bearerToken) headers.Authorization = `Bearer ${bearerToken}`;
  if (tenantName) Object.assign(headers, { 'tenant-name': tenantName, 'X-Tenant-Name': tenantName });

  const response = await adapter.fetch(address, { method: 'POST', headers, body });
  const reply = await response.text();
  if (!response.ok) throw new Error(rules.refusal(reply, response.status));
  const { url } = asRecord(parseJson(reply));
  // Without an address the file can't be shown, and saving none would wipe the picture that it was to replace.
  if (typeof url !== 'string' || !url) throw new Error(rules.refusal('', response.status));
  return url;
}
