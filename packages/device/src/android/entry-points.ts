import type { NetworkEntryPoints } from '../device.types';
import { androidFetch } from './fetch';

// This one is wrapped at its prototype, so holding on to the class would keep nothing.
class RealRequest extends XMLHttpRequest {}
RealRequest.prototype.open = XMLHttpRequest.prototype.open;
RealRequest.prototype.send = XMLHttpRequest.prototype.send;

export const entryPoints: NetworkEntryPoints = {
  // Not React Native's global, which goes through whatever XMLHttpRequest is by then.
  fetch: androidFetch,
  WebSocket,
  EventSource: null,
  XMLHttpRequest: RealRequest,
  sendBeacon: null,
};
