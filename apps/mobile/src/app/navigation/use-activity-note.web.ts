import { touchNativeRegisterActivity } from '@brivel/core';
import { useEffect } from 'react';
import type { UseActivityNote } from './use-activity-note.types';

const SIGNS = ['pointerdown', 'keydown'] as const;

/** A thing left on the keyboard repeats its key for hours. */
function noteSign(event: Event): void {
  if (!(event instanceof KeyboardEvent && event.repeat)) touchNativeRegisterActivity();
}

/** From the window: the page's sheets lie outside the register's own view, and much is done by keyboard. */
export const useActivityNote: UseActivityNote = () => {
  useEffect(() => {
    for (const sign of SIGNS) window.addEventListener(sign, noteSign, true);
    return () => {
      for (const sign of SIGNS) window.removeEventListener(sign, noteSign, true);
    };
  }, []);
  return {};
};
