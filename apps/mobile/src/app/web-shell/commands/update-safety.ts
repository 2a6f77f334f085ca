/*
 * Reads the unresolved sales and the pending operation, adds the shell's own activity, and hands
 * the page one record in two ways: as a global, then as the reply to its request. If a step
 * throws, only a reply goes out.
 */
import { getNativeRegisterAccess } from '@brivel/core';
import { hasUnresolvedNativeSale } from '@brivel/offline';
import type { HostedPage } from '../page/hosted-page';
import { hostActivityScript } from '../page/page-scripts';
import { hostActivityResponse, IDLE_ACTIVITY, type HostActivity } from '../protocol/host-activity';

/** Tells the page whether it may reload itself now. `shellActivity` is asked once the ledgers have been read. */
export async function answerUpdateSafety(
  page: HostedPage,
  requestId: string,
  shellActivity: () => Pick<HostActivity, 'activePayment' | 'activePrint'>,
): Promise<void> {
  try {
    const unresolvedOutcome = await hasUnresolvedNativeSale();
    const activeMutation = getNativeRegisterAccess().operationPending ? 1 : 0;
    // The order of the spreads counts: the shell's two fields replace the idle ones.
    const activity = { ...IDLE_ACTIVITY, ...shellActivity(), activeMutation, unresolvedOutcome };
    page.run(hostActivityScript(activity));
    page.send(hostActivityResponse(requestId, activity, 'Finish or review the native operation before updating.'));
  } catch {
    // An unknown state is reported as an unresolved outcome, not as idle.
    page.send(hostActivityResponse(requestId, { unresolvedOutcome: true }, 'Native recovery status is unavailable.'));
  }
}
