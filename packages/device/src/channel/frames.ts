import { isRecord, toError } from '../unknown';
import type { Failure, Frame } from './protocol';

const PREFIX_BYTES = 5;

/** JSON text; or, when one value is bytes: the JSON's length, that value's position, the JSON, the bytes. */
export function encodeFrame(frame: Frame): string | Uint8Array<ArrayBuffer> {
  const bytes = frame.find((value) => value instanceof Uint8Array);
  if (!bytes) return JSON.stringify(frame);

  const json = new TextEncoder().encode(JSON.stringify(frame.map((value) => (value === bytes ? null : value))));
  const encoded = new Uint8Array(PREFIX_BYTES + json.length + bytes.length);
  const prefix = new DataView(encoded.buffer);
  prefix.setUint32(0, json.length);
  prefix.setUint8(4, frame.indexOf(bytes));
  encoded.set(json, PREFIX_BYTES);
  encoded.set(bytes, PREFIX_BYTES + json.length);
  return encoded;
}

export function decodeFrame(data: unknown): unknown[] {
  if (typeof data === 'string') {
    const frame: unknown = JSON.parse(data);
    if (Array.isArray(frame)) return frame;
  }
  if (data instanceof ArrayBuffer) {
    const prefix = new DataView(data);
    const jsonLength = prefix.getUint32(0);
    const frame = decodeFrame(new TextDecoder().decode(new Uint8Array(data, PREFIX_BYTES, jsonLength)));
    frame[prefix.getUint8(4)] = new Uint8Array(data.slice(PREFIX_BYTES + jsonLength));
    return frame;
  }
  throw new Error('The message is not a frame.');
}

export function toFailure(thrown: unknown): Failure {
  const error = toError(thrown);
  const code = 'code' in error && typeof error.code === 'string' ? error.code : undefined;
  return { name: error.name, message: error.message, code };
}

export function fromFailure(failure: unknown): Error {
  const { name, message, code } = isRecord(failure) ? failure : {};
  // Callers tell a network failure by its class.
  const error = name === 'TypeError' ? new TypeError(String(message)) : new Error(String(message));
  if (error.name !== name) error.name = String(name);
  return code === undefined ? error : Object.assign(error, { code });
}
