import { currentTexts } from '@brivel/core';
import { requestDemoSessionActivation, subscribeToDemoLinks } from '@brivel/demo';
import type { Stop } from '@brivel/device';
import { showToast } from '@brivel/ui';
import { rootTexts } from './root-texts';

export function followDemoLinks(): Stop {
  return subscribeToDemoLinks(requestDemoSessionActivation, (text2) =>
    showToast({ type: 'error', text1: currentTexts(rootTexts).demoUnavailable, text2 }),
  );
}
