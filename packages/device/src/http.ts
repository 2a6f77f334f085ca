import type { Fetch, Http } from './device.types';

export function createHttp(transport: Fetch, clearCookies: Http['clearCookies']): Http {
  let send = transport;
  return {
    fetch: (input, init) => send(input, init),
    clearCookies,
    intercept(gate) {
      send = gate(send);
    },
  };
}
