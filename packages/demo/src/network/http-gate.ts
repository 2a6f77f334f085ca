import { isLocalDemoActive } from '@brivel/core';
import type { Fetch } from '@brivel/device';

const awaitingReply = new Set<AbortController>();

// A request settles when its headers are in, while its body may be read for long after. There is no telling when that
// ends, and aborting a finished request does nothing, so the newest ones are kept.
const recentlyAnswered: AbortController[] = [];
const ANSWERED_REQUESTS_KEPT = 200;

async function sendTracked(send: Fetch, input: string | URL | Request, init?: RequestInit): Promise<Response> {
  const control = new AbortController();
  const callerSignal = init?.signal ?? (input instanceof Request ? input.signal : null);
  const followCaller = () => control.abort(callerSignal?.reason);
  if (callerSignal?.aborted) followCaller();
  else callerSignal?.addEventListener('abort', followCaller, { once: true });

  awaitingReply.add(control);
  try {
    const response = await send(input, { ...init, signal: control.signal });
    if (recentlyAnswered.push(control) > ANSWERED_REQUESTS_KEPT) recentlyAnswered.shift();
    return response;
  } catch (error) {
    callerSignal?.removeEventListener('abort', followCaller);
    throw error;
  } finally {
    awaitingReply.delete(control);
  }
}

/** Diverts requests while a local demo runs; otherwise sends them in a way that lets a starting demo end them. */
export function gateHttp(send: Fetch, demoFetch: Fetch): Fetch {
  return (input, init) => (isLocalDemoActive() ? demoFetch(input, init) : sendTracked(send, input, init));
}

export function abortHttpRequests(): void {
  const controls = [...awaitingReply, ...recentlyAnswered.splice(0)];
  awaitingReply.clear();
  for (const control of controls) control.abort();
}
