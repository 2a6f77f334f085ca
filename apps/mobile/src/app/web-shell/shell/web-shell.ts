import { sessionRepository } from '@brivel/api';
import { createStore, hydrateNativeTheme, type PrinterSessionScope } from '@brivel/core';
import { asList, parseJson } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { isWebShellDocumentUrl, trustedBaseAddress } from '../page/addresses';
import { createHostedPage } from '../page/hosted-page';
import {
  hostNavigationRequestScript,
  nativeStorageStateScript,
  pageEventScript,
  WEB_SHELL_BACK_SCRIPT,
  WEB_SHELL_BACK_SETUP_SCRIPT,
  WEB_SHELL_FOREGROUND_SCRIPT,
  type StorageStatus,
} from '../page/page-scripts';
import { buildCapabilitiesPayload } from '../protocol/capabilities';
import { createWebShellStartup } from '../start-up/startup-handshake';
import { webShellStartupScript } from '../start-up/startup-script';
import { createDispatcher } from './dispatcher';
import { createLentDevices } from './lent-devices';

/** What goes on around the page, as the screen sees it. */
export interface ShellSurroundings {
  readonly foreground: boolean;
  readonly focused: boolean;
  readonly sessionScope: PrinterSessionScope | null;
  readonly storageStatus: StorageStatus;
  /** Builds the script that fits a loaded page in. It is another function whenever the insets have changed. */
  readonly layoutScript: () => string;
  readonly onOpenOfflineRegister?: () => void;
}

export interface WebShellState {
  /** The stored session and theme, which the page is given before it starts, have been read. */
  readonly isPrepared: boolean;
  /** Why the page can't be shown. */
  readonly fallbackMessage: string | null;
}

const isInFront = ({ foreground, focused }: ShellSurroundings) => foreground && focused;
const storageScript = ({ storageStatus }: ShellSurroundings) =>
  nativeStorageStateScript(storageStatus === 'ready', storageStatus);

/** One web shell: it follows the page through its loads, and keeps page and device in step. */
export function createWebShell(initial: ShellSurroundings) {
  const baseAddress = trustedBaseAddress();
  const store = createStore<WebShellState>({ isPrepared: false, fallbackMessage: null });
  const startup = createWebShellStartup();
  const page = createHostedPage();
  const devices = createLentDevices(page.send);
  const { payments, camera, scales, starScanner, hidScanner, printScope } = devices;
  let around = initial;
  let pendingRoute: string | null = null;

  const openOfflineRegister = (): void => around.onOpenOfflineRegister?.();
  const dispatcher = createDispatcher({
    page,
    devices,
    acceptReady: startup.acceptReady,
    isStorageReady: () => around.storageStatus === 'ready',
    openOfflineRegister,
  });

  const hasFailed = () => store.getState().fallbackMessage !== null;
  const hasLayer = () => payments.getState().request !== null || camera.getState().request !== null;

  function tellScanners(): void {
    const { foreground, focused, sessionScope } = around;
    starScanner.setConditions({ foreground, focused, sessionScope });
    // The device's station is the one that its own register was last opened at, and the page has another.
    const nativeScope = sessionScope && JSON.stringify([...asList(parseJson(sessionScope)).slice(0, 3), null]);
    hidScanner.setConditions({ foreground, focused, blocked: hasFailed() || hasLayer(), nativeScope });
  }

  function deliverRoute(): void {
    if (pendingRoute && page.runIfLoaded(hostNavigationRequestScript(pendingRoute))) pendingRoute = null;
  }

  function leaveDocument(): void {
    hidScanner.documentStarted();
    page.leaveDocument();
    dispatcher.dropHeldSettings();
    // The next page didn't ask for what they would bring.
    for (const lent of [payments, camera, scales]) lent.leavePage();
  }

  function showFallback(fallbackMessage: string): void {
    leaveDocument();
    store.setState({ fallbackMessage });
  }

  /** Back must not take the page away from a payment or a print whose answer it waits for. */
  function takeBackPress(): boolean {
    if (!around.focused || hasFailed()) return false;
    if (camera.getState().request) {
      camera.cancel();
      return true;
    }
    return hasLayer() || devices.prints.pendingCount() > 0 || page.runIfLoaded(WEB_SHELL_BACK_SCRIPT);
  }

  async function prepare(): Promise<void> {
    // Without a readable session the page shows its own sign-in.
    await Promise.allSettled([sessionRepository.hydrateStoredSession(), hydrateNativeTheme()]);
    store.setState({ isPrepared: true });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    baseAddress,
    startup,
    payments,
    camera,
    attach: page.attach,
    focus: page.focus,
    receive: dispatcher.receive,
    openOfflineRegister,

    start(): Stop {
      void prepare();
      printScope.setActive(around.focused);
      tellScanners();
      const stops = [
        starScanner.start(),
        hidScanner.start(),
        device.backButton.subscribe(takeBackPress),
        store.subscribe(tellScanners),
        payments.subscribe(tellScanners),
        camera.subscribe(tellScanners),
      ];
      return () => {
        for (const stop of stops) stop();
        printScope.setActive(false);
        scales.leavePage();
      };
    },

    follow(next: ShellSurroundings): void {
      const previous = around;
      around = next;
      if (next.focused !== previous.focused) printScope.setActive(next.focused);
      tellScanners();
      if (next.storageStatus !== previous.storageStatus) {
        page.runIfLoaded(storageScript(next));
        if (next.storageStatus === 'ready') dispatcher.applyHeldSettings();
      }
      if (next.layoutScript !== previous.layoutScript) page.runIfLoaded(next.layoutScript());
      if (isInFront(next) && !isInFront(previous)) page.runIfLoaded(WEB_SHELL_FOREGROUND_SCRIPT);
    },

    loadStarted(): void {
      device.log.info('[BrivelDiag] webView onLoadStart');
      leaveDocument();
    },

    loadEnded(): void {
      device.log.info('[BrivelDiag] webView onLoadEnd');
      // A load that failed ends too, and leaves no document to speak to.
      if (hasFailed()) return;
      page.documentLoaded();
      hidScanner.documentLoaded();
      startup.documentLoaded();
      page.run(WEB_SHELL_BACK_SETUP_SCRIPT);
      deliverRoute();
      const afterLoad = webShellStartupScript(startup.getState().startId, true);
      page.run([storageScript(around), around.layoutScript(), afterLoad].join('\n'));
      buildCapabilitiesPayload().then(
        (payload) => page.send({ type: 'NATIVE_CAPABILITIES', payload }),
        (error: unknown) => device.log.warn('The device’s capabilities could not be gathered.', error),
      );
    },

    loadFailed({ description }: { readonly description?: string }): void {
      showFallback(description || 'Could not load Brivel web app.');
    },

    httpFailed({ statusCode, url }: { readonly statusCode: number; readonly url: string }): void {
      if (statusCode >= 500 && isWebShellDocumentUrl(url, baseAddress)) showFallback(`Web app returned ${statusCode}.`);
    },

    retry(): void {
      leaveDocument();
      startup.restart();
      store.setState({ fallbackMessage: null });
    },

    /** Uncovers the page in whatever state it is. */
    showDetails(): void {
      page.run(pageEventScript('brivel:startup-ready'));
      startup.reveal();
    },

    /** The page decides, since it has a ticket to hand over first. */
    askForOfflineRegister: (): void => void page.run(pageEventScript('brivel:request-native-offline-register')),

    openPairing(code: string): true {
      pendingRoute = `/pair/menuboard?code=${encodeURIComponent(code)}`;
      deliverRoute();
      return true;
    },
  };
}

export type WebShell = ReturnType<typeof createWebShell>;
