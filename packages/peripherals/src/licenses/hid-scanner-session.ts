import { isAppInForeground, type PrinterSessionScope, randomBase36 } from '@brivel/core';
import { asList, isFiniteNumber, parseJson, trimmedText } from '@brivel/core/values';
import { device, type HidLicenseScanEvent, LICENSE_HEADER, type Stop } from '@brivel/device';
import type { ScannerPush, WebSessionUpdate } from '@brivel/records';
import { mergeNativeStarScannerSession } from '../printer-scanner/page-session';

export interface HidScannerConditions {
  readonly foreground: boolean;
  readonly focused: boolean;
  /** A payment, a camera scan or a load failure covers the page. */
  readonly blocked: boolean;
  readonly nativeScope: PrinterSessionScope | null;
}

const MAX_LICENSE_CHARACTERS = 8192;
const MAX_TIMING_MS = 60_000;

function createEpochs(): () => string {
  const run = randomBase36();
  let count = 0;
  return () => `hid-${run}-${++count}`;
}

const nextEpoch = createEpochs();

function identityOf(session: WebSessionUpdate): string {
  const { tenantSlug, loginIdentity, token, profileId, selectedStoreId, stationId, actingCashierId } = session;
  const ids = [profileId, selectedStoreId, stationId, actingCashierId].map((id) => id ?? null);
  return JSON.stringify([tenantSlug.trim(), loginIdentity ?? token, ...ids]);
}

/** Strict, since a licence is personal: what the page doesn't state, or the scope doesn't tell, refuses. */
function isSessionOfScope(session: WebSessionUpdate, scope: PrinterSessionScope | null): boolean {
  const [tenant, profileId, storeId, stationId] = asList(parseJson(scope));
  return (
    tenant === session.tenantSlug.trim() &&
    profileId === session.profileId &&
    storeId === session.selectedStoreId &&
    (stationId === null || stationId === session.stationId)
  );
}

function isLicenseScan({ barcode, inputDurationMs, eventDurationMs, quietMs }: HidLicenseScanEvent): boolean {
  return (
    typeof barcode === 'string' &&
    barcode.length <= MAX_LICENSE_CHARACTERS &&
    LICENSE_HEADER.test(barcode) &&
    [inputDurationMs, eventDurationMs, quietMs].every((ms) => isFiniteNumber(ms) && ms >= 0 && ms <= MAX_TIMING_MS)
  );
}

/**
 * Lends an attached licence scanner to the web register. Every arming has an epoch of its own, which its scans carry, so
 * a licence that was captured for an earlier page, cashier or store never reaches the present one.
 */
export function createNativeHidScannerSession({ emitToWeb }: { readonly emitToWeb: (push: ScannerPush) => void }) {
  const scanner = device.licenseScanner;
  let conditions: HidScannerConditions = { foreground: false, focused: false, blocked: false, nativeScope: null };
  let isMounted = false;
  let session: WebSessionUpdate | null = null;
  let isDocumentLoaded = false;
  let epoch: string | null = null;

  function mayArm(): boolean {
    const { foreground, focused, blocked, nativeScope } = conditions;
    const isInSight = isMounted && isDocumentLoaded && foreground && focused && !blocked;
    if (!isInSight || !isAppInForeground() || !session) return false;
    return (
      Boolean(trimmedText(session.token) && trimmedText(session.loginIdentity)) &&
      isSessionOfScope(session, nativeScope)
    );
  }

  function disarm(): void {
    epoch = null;
    try {
      scanner?.clear();
    } catch {
      // Without an epoch, whatever it still captures is dropped.
    }
  }

  function arm(): void {
    if (!scanner || !mayArm()) return disarm();
    if (epoch) return;
    epoch = nextEpoch();
    try {
      scanner.configure(true, epoch);
    } catch {
      // The next change of anything tries again.
      disarm();
    }
  }

  function accept(event: HidLicenseScanEvent): void {
    if (!epoch || event.epoch !== epoch || !mayArm() || !isLicenseScan(event)) return;
    const { barcode, inputDurationMs, eventDurationMs, quietMs } = event;
    const hidTiming = { inputDurationMs, eventDurationMs, quietMs };
    emitToWeb({
      type: 'NATIVE_HARDWARE_SCAN',
      payload: { barcode, format: 'PDF417', source: 'hid', timestamp: device.clock.now(), hidTiming },
    });
  }

  function clearSession(): void {
    session = null;
    disarm();
  }

  return {
    clearSession,

    start(): Stop {
      if (!scanner) return () => undefined;
      isMounted = true;
      const stops = [
        scanner.subscribe(accept),
        device.appState.subscribe((status) => (status === 'active' ? arm() : disarm())),
      ];
      arm();
      return () => {
        isMounted = false;
        for (const stop of stops) stop();
        disarm();
      };
    },

    setConditions(next: HidScannerConditions): void {
      const { foreground, focused, blocked, nativeScope } = conditions;
      conditions = next;
      const isSameSight = next.foreground === foreground && next.focused === focused && next.blocked === blocked;
      if (isSameSight && next.nativeScope === nativeScope) return;
      if (next.nativeScope === null) session = null;
      arm();
    },

    updateSession(update: WebSessionUpdate): void {
      const previous = session;
      session = mergeNativeStarScannerSession(previous, update);
      if (!previous || identityOf(previous) !== identityOf(session)) disarm();
      arm();
    },

    documentStarted(): void {
      isDocumentLoaded = false;
      clearSession();
    },

    documentLoaded(): void {
      isDocumentLoaded = true;
      arm();
    },
  };
}
