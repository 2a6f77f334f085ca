import type { WebSocket } from 'ws';
import { REPLACED_CODE } from '../channel/protocol';

/** A page that the browser has frozen never answers the close, and must not keep its transaction for that. */
const CLOSE_WAIT_MS = 500;

function dismiss(channel: WebSocket): void {
  // Whatever else goes wrong with it, it is going.
  channel.on('error', () => undefined);
  channel.close(REPLACED_CODE);
  const timer = setTimeout(() => channel.terminate(), CLOSE_WAIT_MS);
  channel.on('close', () => clearTimeout(timer));
}

/** A device has one screen. Two pages would disagree on who is signed in, and each run an outbox and a print queue. */
export function createOneScreen() {
  const seen = new Set<string>();
  const channels = new Set<WebSocket>();
  let newest: string | null = null;

  /** False for a page that was replaced: it can't take the device back by connecting again. */
  function admit(pageId: string, channel: WebSocket): boolean {
    if (!seen.has(pageId)) {
      seen.add(pageId);
      newest = pageId;
      for (const older of channels) dismiss(older);
      channels.clear();
    }
    if (pageId !== newest) {
      dismiss(channel);
      return false;
    }
    channels.add(channel);
    channel.on('close', () => channels.delete(channel));
    return true;
  }

  return { admit };
}
