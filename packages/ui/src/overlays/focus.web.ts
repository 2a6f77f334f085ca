/** Gives the function that returns the keyboard's focus to where it is now, unless something has taken it by then. */
export function rememberFocus(): () => void {
  const opener = document.activeElement;
  return () => {
    if (opener instanceof HTMLElement && document.activeElement === document.body) opener.focus();
  };
}

/**
 * An open modal pulls back every focus that leaves it, also the one that a field of the next modal takes as it
 * appears. Until the returned function is called, no modal hears of the focus.
 */
export function letFocusLeave(): () => void {
  const keepQuiet = (event: Event) => event.stopPropagation();
  window.addEventListener('focus', keepQuiet, true);
  return () => window.removeEventListener('focus', keepQuiet, true);
}

/**
 * A modal that closes hands the focus back to its opener, also when the next one has just given it to a field. Call
 * `note` once that field may have it, and `restore` once the closed modal is gone.
 */
export function watchAutoFocus(): { note(): void; restore(): void } {
  const before = document.activeElement;
  let taker = before;
  return {
    note() {
      taker = document.activeElement;
    },
    restore() {
      if (taker !== before && taker instanceof HTMLInputElement) taker.focus();
    },
  };
}
