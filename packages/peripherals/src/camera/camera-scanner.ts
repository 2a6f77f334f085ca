import { createLatest, createStore, type ReadableStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { hasBackCamera, type CameraCode } from '@brivel/device/camera';
import { toBarcodeFormat, type BarcodeScan } from './barcode-scan';

export interface CameraScannerState {
  readonly access: 'asking' | 'denied' | 'no-camera' | 'ready';
  /** The camera rests after each scan. */
  readonly locked: boolean;
}

export interface CameraScanner extends ReadableStore<CameraScannerState> {
  /** Asks for the camera, and answers the way to close. */
  open(onError: (message: string) => void): Stop;
  /** The scan that a frame's codes amount to. A camera sees one code many times a second; it counts once. */
  see(codes: readonly CameraCode[]): BarcodeScan | null;
  /** Unlocks at once, and lets the last code count again. */
  scanAgain(): void;
}

const GUARD_MS = 500;
const LOCK_MS = 1500;

export function createCameraScanner(): CameraScanner {
  const { getState, setState, subscribe } = createStore<CameraScannerState>({ access: 'asking', locked: false });
  const openings = createLatest();
  let lastText: string | null = null;
  let lastSeenAt = Number.NEGATIVE_INFINITY;
  let unlockTimer: ReturnType<typeof setTimeout> | undefined;

  async function askForCamera(isOpen: () => boolean, onError: (message: string) => void): Promise<void> {
    // A request that fails leaves the camera as shut as one that is refused.
    const answer = await device.permissions.request('camera').catch(() => 'denied');
    if (!isOpen()) return;
    if (answer !== 'granted') return setState({ access: 'denied' });
    const isThere = await hasBackCamera().catch((error: unknown) => {
      if (isOpen()) onError(errorMessage(error, 'No back camera found'));
      return false;
    });
    if (isOpen()) setState({ access: isThere ? 'ready' : 'no-camera' });
  }

  return {
    getState,
    subscribe,
    open(onError) {
      void askForCamera(openings.begin(), onError);
      return () => {
        openings.cancel();
        clearTimeout(unlockTimer);
      };
    },
    see(codes) {
      const now = device.clock.monotonic();
      const code = codes.find(({ value }) => value);
      if (getState().locked || now - lastSeenAt < GUARD_MS || !code) return null;
      lastSeenAt = now;
      if (code.value === lastText) return null;
      lastText = code.value;
      setState({ locked: true });
      unlockTimer = setTimeout(() => setState({ locked: false }), LOCK_MS);
      return { barcode: code.value, format: toBarcodeFormat(code.format), source: 'camera' };
    },
    scanAgain() {
      clearTimeout(unlockTimer);
      lastText = null;
      setState({ locked: false });
    },
  };
}
