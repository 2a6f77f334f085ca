import { createStore } from '@brivel/core';
import { stringOrAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { BarcodeScan } from '@brivel/peripherals';
import { hostBridgeError, type BridgeReply, type SendReply } from '../protocol/bridge-reply';
import type { RequestOf } from '../protocol/bridge-request';

interface CameraScanState {
  readonly request: { readonly requestId: string; readonly title: string } | null;
}

/** Scans with the camera for the page. A newer request takes the older one's place, which is never answered. */
export function createCameraScans(send: SendReply) {
  const store = createStore<CameraScanState>({ request: null });

  function answer(replyTo: (requestId: string) => BridgeReply): void {
    const { request } = store.getState();
    if (!request) return;
    store.setState({ request: null });
    send(replyTo(request.requestId));
  }

  const fail = (message: string): void => answer((id) => hostBridgeError(id, 'NATIVE_SCAN_ERROR', message));

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    fail,
    cancel: (): void => fail('Scan cancelled.'),
    /** For a page that is going away: a scan would reach nobody. */
    leavePage: (): void => store.setState({ request: null }),

    start({ requestId, payload }: RequestOf<'START_NATIVE_SCAN'>): void {
      store.setState({ request: { requestId, title: stringOrAbsent(payload.title)?.trim() || 'Scan barcode' } });
    },

    accept({ barcode, format, source }: BarcodeScan): void {
      if (!barcode.trim()) return fail('No barcode was captured.');
      const payload = { barcode, format, source, timestamp: device.clock.now() };
      answer((requestId) => ({ type: 'NATIVE_SCAN_RESULT', requestId, payload }));
    },
  };
}

export type CameraScans = ReturnType<typeof createCameraScans>;
