function namedError(name: string, message: string): Error {
  const error = new Error(message);
  error.name = name;
  return error;
}

export const abortError = (message: string): Error => namedError('AbortError', message);

export const timeoutError = (): Error => namedError('TimeoutError', 'The request timed out. Please retry.');

/** Why the signal was aborted; an "AbortError" with the given message when it doesn't say. */
export function abortReason(signal: AbortSignal, message = 'Request was cancelled.'): unknown {
  return signal.reason ?? abortError(message);
}

/** Calls `listener` once the signal is aborted, at once if it already is. Returns the way to stop listening. */
export function whenAborted(signal: AbortSignal, listener: () => void): () => void {
  if (signal.aborted) listener();
  else signal.addEventListener('abort', listener, { once: true });
  return () => signal.removeEventListener('abort', listener);
}
