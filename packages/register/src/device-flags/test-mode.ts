import { createLatest, getStoredValue, setStoredValue } from '@brivel/core';
import type { Holdings } from '../state/holdings';

const TEST_MODE_KEY = 'brivel_pos_test_mode_enabled';

/** In doubt, sales are live. */
export async function loadPosTestMode(): Promise<boolean> {
  return (await getStoredValue(TEST_MODE_KEY).catch(() => null)) === '1';
}

/** Unsaved, the switch still holds for this run. */
export async function savePosTestMode(enabled: boolean): Promise<void> {
  await setStoredValue(TEST_MODE_KEY, enabled ? '1' : '0').catch(() => undefined);
}

/** Takes the device's flag at the start, and gives the switch. */
export function createTestModeSwitch(register: Holdings): (enabled: boolean) => void {
  const switches = createLatest();

  function apply(testMode: boolean): void {
    register.setState({ testMode });
    register.stampTicket({ testMode });
  }

  register.reactor.whileOpen((run) => {
    const isUnswitched = switches.hold();
    void loadPosTestMode().then((stored) => run.isCurrent() && isUnswitched() && apply(stored));
  });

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
