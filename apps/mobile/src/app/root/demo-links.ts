import { askToConfirm, authStore, isProductionOfflineRuntime } from '@brivel/core';
import { requestDemoSessionActivation, subscribeToDemoLinks } from '@brivel/demo';
import type { Stop } from '@brivel/device';
import { showToast } from '@brivel/ui';

/** A running register leaves its business only if its staff want that. */
async function mayLeaveBusiness(): Promise<boolean> {
  if (!authStore.getState().isAuthenticated || !isProductionOfflineRuntime()) return true;
  return askToConfirm({
    title: 'Start a demo?',
    message: 'A link asks this register to leave your business and show a demo. Your sign-in is kept meanwhile.',
    confirm: 'Start demo',
  });
}

export function followDemoLinks(): Stop {
  return subscribeToDemoLinks(
    requestDemoSessionActivation,
    (text2) => showToast({ type: 'error', text1: 'Demo unavailable', text2 }),
    mayLeaveBusiness,
  );
}
