import type { KeyboardEvent } from 'react';
import type { Role } from 'react-native';
import { makeStyles } from '../look/theme';
import type { UseKeyboardControl } from './keyboard-control.types';

const ARROW_STEPS: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/**
 * A held Enter counts once. It would go on to press whatever the next sheet gives the focus to: a tip, or the button that
 * takes the payment. It still writes empty lines.
 */
function dropHeldEnter(event: globalThis.KeyboardEvent): void {
  if (event.key !== 'Enter' || !event.repeat || event.target instanceof HTMLTextAreaElement) return;
  event.preventDefault();
  event.stopPropagation();
}
window.addEventListener('keydown', dropHeldEnter, true);

/** The pressable view knows Space only on a button, and leaves Enter on a link to an address that ours don't have. */
function isUnhandledPressKey(role: Role, key: string): boolean {
  if (key === ' ') return role !== 'button';
  return key === 'Enter' && role === 'link';
}

function focusNeighbour(option: Element, role: Role, step: number): void {
  const group = option.closest('[role="radiogroup"], [role="tablist"]');
  const options = [...(group?.querySelectorAll<HTMLElement>(`[role="${role}"]:not([aria-disabled="true"])`) ?? [])];
  const position = options.findIndex((other) => other === option);
  options.at((position + step) % options.length)?.focus();
}

/** The Tab key scrolls to what is out of sight, but leaves what is cut in half where it is. */
function showWhole({ currentTarget: control }: { readonly currentTarget: unknown }): void {
  // Not under a finger, which would then press what comes to lie there.
  const isByKeyboard = control instanceof Element && control.matches(':focus-visible');
  if (isByKeyboard) control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

export const useKeyboardControl: UseKeyboardControl = (role, press) => {
  function onKeyDown(event: KeyboardEvent) {
    if (event.target !== event.currentTarget) return;
    const step = ARROW_STEPS[event.key];
    if (isUnhandledPressKey(role, event.key)) {
      event.preventDefault();
      if (!event.repeat) press?.();
    } else if (step && (role === 'radio' || role === 'tab')) {
      event.preventDefault();
      focusNeighbour(event.currentTarget, role, step);
    }
  }
  const props = { role, onKeyDown, onFocus: showWhole };
  return { props, style: useStyles().control };
};

// The browser knows best when focus came from the keyboard, so it draws the ring; we only colour it.
const useStyles = makeStyles((theme) => ({
  control: { outlineColor: theme.primary, outlineOffset: 2, userSelect: 'none' },
}));
