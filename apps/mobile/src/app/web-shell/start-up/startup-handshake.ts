import { createStore } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { device } from '@brivel/device';

export interface WebShellStartupState {
  /** Raised by each retry, which makes a new web view. */
  readonly loadKey: number;
  readonly startId: string;
  /** The page is still under the cover. */
  readonly loading: boolean;
  readonly hasDocument: boolean;
}

function createStartIds(): (loadKey: number) => string {
  let count = 0;
  return (loadKey) => `startup-${loadKey}-${++count}`;
}

// One count for the process: a shell that is mounted anew begins at the same load key.
const nextStartId = createStartIds();

const startOf = (loadKey: number): WebShellStartupState => ({
  loadKey,
  startId: nextStartId(loadKey),
  loading: true,
  hasDocument: false,
});

/** The page's word that it is ready comes before its pixels do. */
export async function waitForWebShellPaint(viewTag?: number): Promise<void> {
  if (!device.deviceInfo.waitForWebViewVisualState) return;
  if (!isPositiveId(viewTag)) throw new Error('The hosted app has no native view for its startup handoff.');
  device.log.info('[BrivelStartup] Waiting for native frame', viewTag);
  await device.deviceInfo.waitForWebViewVisualState(viewTag);
  device.log.info('[BrivelStartup] Native frame committed');
}

/** Keeps the cover up until the page of the newest try has content on the screen. */
export function createWebShellStartup() {
  const store = createStore(startOf(0));
  const isCurrent = (startId: string) => startId === store.getState().startId;
  const reveal = (): void => store.setState({ loading: false });

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    reveal,
    restart: (): void => store.setState(startOf(store.getState().loadKey + 1)),
    documentLoaded: (): void => store.setState({ hasDocument: true }),

    async acceptReady(startId: string, viewTag?: number): Promise<void> {
      if (!isCurrent(startId)) return;
      await waitForWebShellPaint(viewTag);
      if (isCurrent(startId)) reveal();
    },
  };
}
