import { isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { ApiRequestOptions, ParsedResponse } from './client.types';
import { recordRequestTiming, waitForRequest } from './deadline';

/** The `data` member of the service's envelope, else the reply as it stands. */
export function unwrapResponse(json: unknown): unknown {
  return isRecord(json) && 'data' in json ? json.data : json;
}

/** Text that is no JSON, such as a CSV export, is the reply as it stands. */
function dataOf(text: string): unknown {
  if (!text.trim()) return undefined;
  const json = parseJson(text);
  return json === undefined ? text : unwrapResponse(json);
}

export async function parseResponse(response: Response, options: ApiRequestOptions): Promise<ParsedResponse> {
  const headers: Record<string, string> = {};
  response.headers.forEach((value: string, name: string) => {
    headers[name.toLowerCase()] = value;
  });
  if (response.status === 204) return { data: undefined, headers };

  const startedAt = device.clock.monotonic();
  const text = await waitForRequest(response.text(), options.enforceAbort ? options.signal : undefined).finally(() =>
    recordRequestTiming(options.onTiming, 'response', startedAt),
  );
  return { data: dataOf(text), headers };
}
