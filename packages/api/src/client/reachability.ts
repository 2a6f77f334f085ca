/*
 * Tells whether a server answers at a URL. A HEAD goes out first, and a GET follows only if the
 * HEAD failed before its time was up. Each request has its own timer and signal, so the two
 * together can take nearly twice `timeoutMs`.
 */
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { waitForRequest } from './deadline';

type ProbeSettings = Pick<RequestInit, 'mode'> & {
  readonly cache?: 'default' | 'force-cache' | 'no-cache' | 'no-store' | 'only-if-cached' | 'reload';
};

export interface ReachabilityOptions extends ProbeSettings {
  readonly fetchFn?: (url: string, init: RequestInit) => Promise<Response>;
  readonly timeoutMs?: number;
}

/** Any status counts, 404 and 500 too: the question is only whether a server answers. */
export function isReachableHttpResponse(response: { readonly type?: string; readonly status: number }): boolean {
  // A fetch in `no-cors` mode shows status 0 whatever the server said, so there the type has to
  // count as the answer.
  return response.type === 'opaque' || response.status > 0;
}

/** Never fails. */
export async function probeApiReachability(url: string, options: ReachabilityOptions = {}): Promise<boolean> {
  const { fetchFn = device.http.fetch, timeoutMs = 5000, ...settings } = options;

  async function ask(method: string): Promise<'reachable' | 'silent' | 'failed'> {
    const controller = new AbortController();
    const { signal } = controller;
    const timer = setTimeout(() => controller.abort(), timeoutMs);
    try {
      const response = await waitForRequest(fetchFn(url, { ...settings, method, signal }), signal);
      return isReachableHttpResponse(response) ? 'reachable' : 'silent';
    } catch (error) {
      // After an abort a GET would probably just wait as long again. Any other error, such as a
      // dropped connection, earns the GET.
      return signal.aborted || asRecord(error).name === 'AbortError' ? 'silent' : 'failed';
    } finally {
      clearTimeout(timer);
    }
  }

  const head = await ask('HEAD');
  // Some proxies drop a HEAD request although the server behind them is up.
  return (head === 'failed' ? await ask('GET') : head) === 'reachable';
}
