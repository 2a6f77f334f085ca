import { requestDemoSessionActivation, subscribeToDemoLinks } from '@brivel/demo';
import type { Stop } from '@brivel/device';
import { showToast } from '@brivel/ui';

export function followDemoLinks(): Stop {
  return subscribeToDemoLinks(requestDemoSessionActivation, (text2) =>
    showToast({ type: 'error', text1: 'Demo unavailable', text2 }),
  );
}
