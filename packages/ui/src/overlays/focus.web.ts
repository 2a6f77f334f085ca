/**
 * Gives the function that returns the keyboard's focus to where it is now, unless something has taken it by then. With a
 * view, only a focus inside it is remembered.
 */
export function rememberFocus(view?: unknown): () => void {
  const opener = document.activeElement;
  if (view instanceof HTMLElement && !view.contains(opener)) return () => undefined;
  return () => {
    // What is put out of reach keeps the focus until the browser next draws.
    const isFree = document.activeElement === document.body || document.activeElement?.closest('[inert]') != null;
    if (opener instanceof HTMLElement && isFree) opener.focus();
  };
}

/**
 * For a view that has lost the control with the focus. The keyboard goes on from the view, which needs the `tabIndex` -1,
 * and not from the top of the page.
 */
export function takeLostFocus(view: unknown): void {
  if (view instanceof HTMLElement && document.activeElement === document.body) view.focus({ preventScroll: true });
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
