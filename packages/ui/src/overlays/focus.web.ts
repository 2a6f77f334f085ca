const LONGEST_TRAIL = 20;

/** What had the focus, the latest first. Held firmly, the last button of a closed sheet would keep all of it in memory. */
let trail: readonly WeakRef<Element>[] = [];
document.addEventListener('focusin', ({ target }) => {
  if (!(target instanceof Element)) return;
  const others = trail.filter((other) => other.deref() !== target);
  trail = [new WeakRef(target), ...others].slice(0, LONGEST_TRAIL);
});

/** Not by the person's own doing: a button is disabled while it works, and a sheet goes with all that stands on it. */
function hasLostFocus(): boolean {
  const [latest] = trail;
  const control = latest?.deref();
  return latest !== undefined && (!control?.isConnected || control.matches(':disabled'));
}

/**
 * Gives the function that returns the keyboard's focus to where it is now, unless something has taken it by then. With a
 * view, only a focus inside it is remembered.
 */
export function rememberFocus(view?: unknown): () => void {
  const isFree = document.activeElement === document.body;
  if (isFree && !hasLostFocus()) return () => undefined;
  if (!isFree && view instanceof HTMLElement && !view.contains(document.activeElement)) return () => undefined;
  const before =
    view instanceof HTMLElement ? trail.filter((control) => view.contains(control.deref() ?? null)) : trail;
  return () => {
    const control = before.map((each) => each.deref()).find((each) => each?.isConnected);
    if (control instanceof HTMLElement) whenEnabled(control, () => isFocusFree() && control.focus());
  };
}

/** What is put out of reach keeps the focus until the browser next draws. */
const isFocusFree = () =>
  document.activeElement === document.body || document.activeElement?.closest('[inert]') != null;

/** The button that opened a sheet is often disabled while what was chosen there is being saved. */
function whenEnabled(control: HTMLElement, work: () => void): void {
  if (!control.matches(':disabled')) return work();
  const watch = new MutationObserver(() => {
    if (control.matches(':disabled')) return;
    watch.disconnect();
    work();
  });
  watch.observe(control, { attributeFilter: ['disabled'] });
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
