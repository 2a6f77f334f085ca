import { textOf } from '@brivel/core/values';
import type { RecordedRequest } from './test-service';

/** Every send of an order to the kitchen has the same key, and counts. */
const EXEMPT = /^order\/\d+\/kitchen-send-commit/;

/** The bodies of the requests that were carried out under an idempotency key. What was refused leaves its key free. */
export function createSpentKeys() {
  const bodies = new Map<string, string>();

  function nameOf({ method, path, headers }: RecordedRequest, userId: number): string | null {
    const key = textOf(headers['x-idempotency-key']);
    if (!key || method === 'GET' || EXEMPT.test(path)) return null;
    return JSON.stringify([headers['tenant-name'], userId, method, path, key]);
  }

  return {
    /** Undefined for a key that is free. */
    bodyUnder: (request: RecordedRequest, userId: number) => bodies.get(nameOf(request, userId) ?? ''),
    spend(request: RecordedRequest, userId: number, sent: string): void {
      const name = nameOf(request, userId);
      if (name) bodies.set(name, sent);
    },
  };
}
