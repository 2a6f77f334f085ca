import type { Fetch, Http } from './device.types';

export function createHttp(transport: Fetch): Http {
  let send = transport;
  return {
    fetch: (input, init) => send(input, init),
    intercept(gate) {
      send = gate(send);
    },
  };
}
