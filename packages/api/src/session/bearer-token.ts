import { trimmedText } from '@brivel/core/values';
import type { SessionRecord } from '../domains/auth/auth.types';

/** Empty when the reply holds none. */
export function bearerTokenOf(reply: SessionRecord | null | undefined): string {
  return trimmedText(reply?.token) || trimmedText(reply?.jwttoken);
}
