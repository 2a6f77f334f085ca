import { device } from '../platform';

export interface FilePart {
  /** The form field's name. */
  readonly name: string;
  /** An address on the device, or a data URL. */
  readonly source: string;
  readonly filename: string;
  readonly mimeType: string;
}

export interface MultipartBody {
  readonly body: Uint8Array<ArrayBuffer>;
  /** For the request's "Content-Type" header. */
  readonly contentType: string;
}

function readDataUrl(url: string): Uint8Array {
  const comma = url.indexOf(',');
  if (comma < 0) throw new Error('The selected document could not be read.');
  const content = url.slice(comma + 1);
  if (!/;base64$/i.test(url.slice(0, comma))) return new TextEncoder().encode(decodeURIComponent(content));

  const binary = atob(content);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

/** A file's name comes from outside, and must not end its header or begin another. */
const inHeader = (text: string) => text.replace(/["\r\n]/g, encodeURIComponent);

/** A form with one file in it, as bytes: no kind of `FormData` takes a file on every platform. */
export async function multipartFileBody({ name, source, filename, mimeType }: FilePart): Promise<MultipartBody> {
  const content = /^data:/i.test(source) ? readDataUrl(source) : await device.readFile(source);
  const boundary = `brivel-${device.randomUUID()}`;
  const encoder = new TextEncoder();
  const head = encoder.encode(
    `--${boundary}\r\nContent-Disposition: form-data; name="${inHeader(name)}"; filename="${inHeader(filename)}"\r\n` +
      `Content-Type: ${inHeader(mimeType) || 'application/octet-stream'}\r\n\r\n`,
  );
  const tail = encoder.encode(`\r\n--${boundary}--\r\n`);

  const body = new Uint8Array(head.length + content.length + tail.length);
  body.set(head);
  body.set(content, head.length);
  body.set(tail, head.length + content.length);
  return { body, contentType: `multipart/form-data; boundary=${boundary}` };
}
