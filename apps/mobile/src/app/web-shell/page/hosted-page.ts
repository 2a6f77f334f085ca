import { device } from '@brivel/device';
import type { WebViewHandle } from '@brivel/device/web-view';
import { bridgeResponseScript, type SendReply } from '../protocol/bridge-reply';
import { createHostedReplyTracker } from '../protocol/reply-tracker';

/** The page as the device speaks to it: whichever web view and document are there at that moment. */
export function createHostedPage() {
  const tracker = createHostedReplyTracker();
  let view: WebViewHandle | null = null;
  let isLoaded = false;

  /** False when there is no page to run it. */
  function run(script: string): boolean {
    try {
      view?.run(script);
      return view !== null;
    } catch (error) {
      device.log.warn('A script did not reach the web register.', error);
      return false;
    }
  }

  const send: SendReply = (reply) => tracker.canReply(reply.requestId) && run(bridgeResponseScript(reply));

  return {
    run,
    send,
    remember: tracker.remember,
    runIfLoaded: (script: string): boolean => isLoaded && run(script),

    attach(handle: WebViewHandle | null): void {
      view = handle;
    },

    /** What the document asked until now is never answered. */
    leaveDocument(): void {
      tracker.nextDocument();
      isLoaded = false;
    },

    documentLoaded(): void {
      isLoaded = true;
    },

    focus(): void {
      try {
        view?.focus();
      } catch {
        // The first touch gives it the focus too.
      }
    },
  };
}

export type HostedPage = ReturnType<typeof createHostedPage>;
