import type { AppPage } from '../../tests/browser/support';

/** Runs in the page. */
function makeHands() {
  const CONTROLS = 'button, input, [role="button"], [role="radio"]';
  const OUT_OF_REACH = '[inert], [aria-hidden="true"], [aria-disabled="true"], :disabled';
  const PATIENCE_MS = 60_000;

  const nextFrame = () => new Promise(requestAnimationFrame);
  const nameOf = (control: Element) => control.getAttribute('aria-label') ?? control.textContent;

  async function until<Found>(what: string, look: () => Found | null | undefined | false): Promise<Found> {
    for (const start = performance.now(); performance.now() - start < PATIENCE_MS; await nextFrame()) {
      const found = look();
      if (found) return found;
    }
    throw new Error(`Waited in vain for ${what}. The page says:\n${document.body.innerText}`);
  }

  const find = (name: RegExp) =>
    until(String(name), () =>
      [...document.querySelectorAll<HTMLElement>(CONTROLS)].find(
        (control) => name.test(nameOf(control)) && !control.closest(OUT_OF_REACH),
      ),
    );

  function type(field: Element, text: string): void {
    // Past React's own setter, as a key would go.
    Reflect.set(HTMLInputElement.prototype, 'value', text, field);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }

  /** Ends when the coming frame has been laid out and painted. */
  const painted = () => nextFrame().then(() => new Promise((resolve) => setTimeout(resolve)));

  window.hands = { until, find, type, painted, press: async (name: RegExp) => (await find(name)).click() };
}

declare global {
  interface Window {
    hands: {
      /** Looks once in every frame. */
      until<Found>(what: string, look: () => Found | null | undefined | false): Promise<Found>;
      /** Waits for a control that can be used. */
      find(name: RegExp): Promise<HTMLElement>;
      press(name: RegExp): Promise<void>;
      type(field: Element, text: string): void;
      painted(): Promise<unknown>;
    };
  }
}

/** Gives the page `window.hands`, also after a reload. Driving it from outside would cost more than what is measured. */
export async function lendHands(page: AppPage): Promise<void> {
  await page.addInitScript(makeHands);
  await page.evaluate(makeHands);
}
