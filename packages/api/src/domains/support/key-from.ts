import { asRecord, textOf } from '@brivel/core/values';
import type { ApiRequestOptions } from '../../client';
import type { RequestBody } from './service-calls';

/** Keys a write by a field of its own body. Where that is empty, the client makes a key. */
export function keyFrom(body: RequestBody, field: string): ApiRequestOptions {
  return { idempotencyKey: textOf(asRecord(body)[field]) || undefined };
}
