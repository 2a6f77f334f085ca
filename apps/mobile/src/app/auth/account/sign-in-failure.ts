import { ApiHttpError } from '@brivel/api';
import { asRecord } from '@brivel/core/values';

/** Only "refused" says anything about what the person typed. */
export type SignInFailure = 'refused' | 'unreachable' | 'tooManyAttempts' | 'serviceTrouble' | 'other';

export function signInFailureOf(error: unknown): SignInFailure {
  // This is how `fetch` fails when no reply comes, and how the wait for one ends.
  if (error instanceof TypeError || asRecord(error).name === 'TimeoutError') return 'unreachable';
  if (!(error instanceof ApiHttpError)) return 'other';
  if (error.status === 408) return 'unreachable';
  if (error.status === 429) return 'tooManyAttempts';
  return error.status >= 500 ? 'serviceTrouble' : 'refused';
}
