import type { BackButton } from '../device.types';

const GUARD = 'brivel-back-guard';

/** The browser's Back stands in for Android's: a spare history entry catches the press. */
export function createBackButton(): BackButton {
  const entries = new Set<{ handler: () => boolean }>();
  const guard = () => {
    if (history.state !== GUARD) history.pushState(GUARD, '');
  };

  window.addEventListener('popstate', () => {
    if (history.state === GUARD) return;
    const isTaken = [...entries].reverse().some(({ handler }) => handler());
    if (isTaken) guard();
    else history.back();
  });

  return {
    subscribe(handler) {
      const entry = { handler };
      entries.add(entry);
      guard();
      return () => void entries.delete(entry);
    },
  };
}
