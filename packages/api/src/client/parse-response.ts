import { isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { ApiRequestOptions, ParsedResponse } from './client.types';
import { recordRequestTiming, waitAtMost, waitForRequest } from './deadline';

/** One that stops halfway would otherwise be waited for for ever. A whole menu takes minutes on a slow line. */
const longestBodyMs = (method: string) => (method === 'GET' ? 300_000 : 60_000);

/** The `data` member of the service's envelope, else the reply as it stands. */
export function unwrapResponse(json: unknown): unknown {
  return isRecord(json) && 'data' in json ? json.data : json;
}

const MARKUP_OR_JSON = /^\s*[<{[]/;

/** Text that is no JSON, such as a CSV export, is the reply as it stands. */
function dataOf(text: string): unknown {
  if (!text.trim()) return undefined;
  const json = parseJson(text);
  if (json !== undefined) return unwrapResponse(json);
  // The sign-in page of a Wi-Fi or a proxy, or a reply that was cut off. Taken for the service's own, the one would
  // confirm a payment, and the other make a paid order look unpaid.
  if (MARKUP_OR_JSON.test(text)) throw new TypeError('Network error: The reply could not be read.');
  return text;
}

export async function parseResponse(
  method: string,
  response: Response,
  options: ApiRequestOptions,
): Promise<ParsedResponse> {
  const headers: Record<string, string> = {};
  response.headers.forEach((value: string, name: string) => {
    headers[name.toLowerCase()] = value;
  });
  if (response.status === 204) return { data: undefined, headers };

  const startedAt = device.clock.monotonic();
  const body = waitForRequest(response.text(), options.enforceAbort ? options.signal : undefined);
  const text = await waitAtMost(longestBodyMs(method), body).finally(() =>
    recordRequestTiming(options.onTiming, 'response', startedAt),
  );
  return { data: dataOf(text), headers };
}
