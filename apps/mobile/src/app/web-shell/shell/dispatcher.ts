/*
 * Turns the text messages of the page into work on the device and sends the answers back through
 * the page. `receive` parses a message, drops ids seen before, and either routes the request or,
 * while the storage is not ready, holds or refuses it. `route` hands a request to the part that
 * owns the work. Early settings wait in `held` until they are applied, dropped, or cleared with
 * the session.
 */
import { authStore, setNativeTheme, signInKey } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { WebViewMessage } from '@brivel/device/web-view';
import { mirrorRestaurantCheckpoint, removeRestaurantCheckpoint } from '@brivel/offline';
import { clearMirroredWebSession, mirrorWebSession } from '../../session';
import { answerBiometricRequest } from '../commands/biometrics';
import { exportNativeDocument } from '../commands/document-export';
import { answerUpdateSafety } from '../commands/update-safety';
import { requestUsbPermission } from '../commands/usb-permission';
import type { HostedPage } from '../page/hosted-page';
import { nativeCommandNeedsPreparedStorage, type BridgeRequest, type RequestOf } from '../protocol/bridge-request';
import { buildCapabilitiesPayload } from '../protocol/capabilities';
import { parseBridgeRequest } from '../protocol/parse-request';
import type { LentDevices } from './lent-devices';
import { storageRefusal } from './storage-refusal';
import { readWebSession } from './web-session';

interface DispatcherParts {
  readonly page: HostedPage;
  readonly devices: LentDevices;
  /**
   * A function, because the answer can change between two messages.
   */
  readonly isStorageReady: () => boolean;
  readonly acceptReady: (startId: string, viewTag?: number) => Promise<void>;
  readonly openOfflineRegister: () => void;
}

/** Takes each message of the page to whoever does the work. */
export function createDispatcher({ page, devices, isStorageReady, acceptReady, openOfflineRegister }: DispatcherParts) {
  const { payments, camera, scales, prints, printScope, starScanner, hidScanner } = devices;
  const sessionFollowers = [printScope, starScanner, hidScanner];
  /** Settings that came before the storage was ready: the last of each type. */
  const held = new Map<string, BridgeRequest>();

  async function tellCapabilities(requestId?: string): Promise<void> {
    // Without an id this is an unasked push; with one it answers the request of that id.
    page.send({ type: 'NATIVE_CAPABILITIES', requestId, payload: await buildCapabilitiesPayload() });
  }
  // One text for sign-in and business type, so that two moments can be compared with `===`.
  const business = () => JSON.stringify([signInKey(), authStore.getState().businessType]);

  async function exportDocument({ requestId, payload }: RequestOf<'EXPORT_DOCUMENT'>): Promise<void> {
    try {
      await exportNativeDocument(payload);
      page.send({ type: 'DOCUMENT_EXPORT_RESULT', requestId, payload: { ok: true } });
    } catch (error) {
      const message = errorMessage(error, 'Could not export document.');
      page.send({ type: 'DOCUMENT_EXPORT_ERROR', requestId, payload: { message } });
    }
  }

  async function route(request: BridgeRequest, viewTag?: number): Promise<unknown> {
    // Replies type their id as a string or undefined, so null is turned into undefined.
    const requestId = request.requestId ?? undefined;
    switch (request.type) {
      case 'WEB_STARTUP_READY':
        device.log.info(`[BrivelDiag] WEB_STARTUP_READY ${request.payload.startupId}`);
        return acceptReady(request.payload.startupId, viewTag);
      case 'NATIVE_READY':
        await tellCapabilities(requestId);
        return starScanner.refreshStatus();
      case 'OPEN_NATIVE_OFFLINE_REGISTER':
        return openOfflineRegister();
      case 'EXPORT_DOCUMENT':
        return exportDocument(request);
      case 'RESTAURANT_DRAFT_CHECKPOINT': {
        // A failed write becomes `ok: false`, so the page gets an answer instead of the failure
        // ending in the log.
        const ok = await mirrorRestaurantCheckpoint(request.payload).catch(() => false);
        // A checkpoint sent without an id is stored all the same, but not answered.
        return requestId && page.send({ type: 'RESTAURANT_DRAFT_CHECKPOINT_RESULT', requestId, payload: { ok } });
      }
      case 'RESTAURANT_DRAFT_REMOVED': {
        const { tenant, storeId, deviceId, id } = request.payload;
        return removeRestaurantCheckpoint(tenant, storeId, deviceId, id);
      }
      case 'THEME_CHANGED':
        return setNativeTheme(request.payload.theme);
      case 'WEB_SESSION_UPDATED': {
        const session = readWebSession(request.payload);
        // Must be read before the followers and the mirror get the new session, or there would be
        // no old value to compare with.
        const before = business();
        // Runs before the first await, so a print that arrives right behind this message already
        // finds the new session.
        for (const follower of sessionFollowers) follower.updateSession(session);
        await mirrorWebSession(session);
        // Capabilities are pushed only if the sign-in or business type changed. A renewed token
        // for the same person sends nothing.
        return business() === before ? undefined : tellCapabilities();
      }
      case 'WEB_SESSION_CLEARED':
        // Settings held for this session must not be applied after it has ended.
        held.clear();
        for (const follower of sessionFollowers) follower.clearSession();
        return clearMirroredWebSession();
      case 'HOST_ACTIVITY_REQUEST':
        // Passed as a function, so the counts are taken when the answer is made and not when the
        // message arrives.
        return answerUpdateSafety(page, request.requestId, () => ({
          activePayment: payments.getState().request ? 1 : 0,
          activePrint: prints.pendingCount(),
        }));
      case 'SYNC_NATIVE_STAR_SCANNER_CONFIG':
        return starScanner.configure(request.payload);
      case 'SYNC_NATIVE_PRINTER_CONFIG':
        return prints.configure(request.payload);
      case 'REQUEST_USB_PERMISSION': {
        const payload = await requestUsbPermission(request.payload.vendorId, request.payload.productId);
        return page.send({ type: 'USB_PERMISSION_RESULT', requestId, payload });
      }
      case 'START_TERMINAL_PAYMENT':
        return payments.start(request);
      case 'START_NATIVE_PRINT':
        return prints.print(request);
      case 'START_NATIVE_SCAN':
        return camera.start(request);
      case 'START_NATIVE_SCALE_TEST':
        return scales.test(request);
      case 'START_NATIVE_SCALE_SESSION':
        return scales.start(request);
      case 'STOP_NATIVE_SCALE_SESSION':
        return scales.stop(request);
      case 'START_BIOMETRIC_ENROLL':
      case 'START_BIOMETRIC_AUTH':
        return page.send(await answerBiometricRequest(request));
      case 'NATIVE_DRAFT_CLAIM_ACK':
        return undefined;
    }
  }

  /** A request whose failure the page is told of catches it itself. For the others the protocol has no answer. */
  function run(request: BridgeRequest, viewTag?: number): void {
    // `route` is async, so an exception thrown directly inside a case also arrives here as a
    // rejection and can't break the message handler.
    route(request, viewTag).catch((error: unknown) => device.log.warn(`${request.type} failed.`, error));
  }

  function holdOrRefuse(request: BridgeRequest): void {
    const { type } = request;
    // Keyed by type, so a later printer setting replaces an earlier one. `storageRefusal` has no
    // answer for these two types, so a held setting is not refused as well.
    if (type === 'SYNC_NATIVE_STAR_SCANNER_CONFIG' || type === 'SYNC_NATIVE_PRINTER_CONFIG') held.set(type, request);
    const refusal = storageRefusal(request);
    if (refusal) page.send(refusal);
  }

  return {
    /** Only for messages of a trusted document. */
    receive({ data, viewTag }: WebViewMessage): void {
      const request = parseBridgeRequest(data);
      if (!request) return;
      // Goes past both the id memory and the storage check, and is the one message that passes on
      // its view tag. The page may report that it is ready while the storage is still being
      // prepared.
      if (request.type === 'WEB_STARTUP_READY') return run(request, viewTag);
      // The id is spent before the storage check, so a refused request must come back under a new
      // id.
      if (!page.remember(request.requestId)) return;
      if (!isStorageReady() && nativeCommandNeedsPreparedStorage(request.type)) holdOrRefuse(request);
      else run(request);
    },

    applyHeldSettings(): void {
      // Copied first, because the next line empties the map.
      const requests = [...held.values()];
      held.clear();
      for (const request of requests) run(request);
    },

    dropHeldSettings: (): void => held.clear(),
  };
}
