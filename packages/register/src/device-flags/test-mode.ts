import { createLatest, getStoredValue, legacySessionKeys, setStoredValue } from '@brivel/core';
import type { Holdings } from '../state/holdings';

export const NO_CARD_IN_TEST_MODE = 'Test Mode charges no card. To take a real one, switch it off in Order setup.';

/** In doubt, sales are live. */
export async function loadPosTestMode(): Promise<boolean> {
  return (await getStoredValue(legacySessionKeys.testMode).catch(() => null)) === '1';
}

/** Unsaved, the switch still holds for this run. */
export async function savePosTestMode(enabled: boolean): Promise<void> {
  await setStoredValue(legacySessionKeys.testMode, enabled ? '1' : '0').catch(() => undefined);
}

/** Takes the session's flag at the start and with each sign-in and sign-out, and gives the switch. */
export function createTestModeSwitch(register: Holdings, isTokenConfigured: () => boolean): (enabled: boolean) => void {
  const switches = createLatest();

  function apply(testMode: boolean): void {
    register.setState({ testMode });
    register.stampTicket({ testMode });
  }

  register.reactor.react(
    () => [isTokenConfigured()],
    (run) => {
      const isUnswitched = switches.hold();
      void loadPosTestMode().then((stored) => run.isCurrent() && isUnswitched() && apply(stored));
    },
  );

  return (enabled) => {
    switches.cancel();
    apply(enabled);
    void savePosTestMode(enabled);
    register.setMessage(
      enabled
        ? 'Test Mode enabled. Sales are marked TEST MODE and card payments are mocked.'
        : 'Test Mode disabled. New sales will use live payment/reporting behavior.',
    );
  };
}
