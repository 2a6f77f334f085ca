import type { useStripeTerminal } from '@stripe/stripe-terminal-react-native';
import type { CardReaderNotice, CardReaderSettings } from '../../cards/cards.types';
import { createListeners } from '../../listeners';

export type Terminal = ReturnType<typeof useStripeTerminal>;

const MOUNT_WAIT_MS = 15_000;

/**
 * The card reader's library can be reached only through a provider view and a hook. Here that view and the plain
 * interface meet: the settings go up to it, and the hook's result comes back.
 */
export function createTerminalLink() {
  const changes = createListeners<void>();
  let settings: CardReaderSettings | null = null;
  let mounted: { readonly terminal: Terminal; readonly settings: CardReaderSettings } | null = null;
  let loadFailure: Error | null = null;

  return {
    notices: createListeners<CardReaderNotice>(),
    subscribe: changes.subscribe,
    getSettings: () => settings,
    current: () => mounted?.terminal ?? null,

    configure(next: CardReaderSettings): void {
      settings = next;
      loadFailure = null;
      changes.emit();
    },

    setMounted(next: typeof mounted): void {
      mounted = next;
      changes.emit();
    },

    failToLoad(failure: Error): void {
      loadFailure = failure;
      changes.emit();
    },

    /** Waits for the view to have the newest settings: the first token provider that a process uses stays for good. */
    whenReady: () =>
      new Promise<Terminal>((resolve, reject) => {
        if (!settings) throw new Error('The card reader has no connection token provider.');
        const timer = setTimeout(() => fail(new Error('The card reader did not start.')), MOUNT_WAIT_MS);
        const stop = changes.subscribe(look);
        function fail(failure: Error): void {
          clearTimeout(timer);
          stop();
          reject(failure);
        }
        function look(): void {
          if (loadFailure) return fail(loadFailure);
          if (!mounted || mounted.settings !== settings) return;
          clearTimeout(timer);
          stop();
          resolve(mounted.terminal);
        }
        look();
      }),
  };
}

export type TerminalLink = ReturnType<typeof createTerminalLink>;

export const terminalLink = createTerminalLink();
