// The whole app in this process, before the test service. The test plays the line between them, and the time.
import { resetCoreState } from '@brivel/core/testing';
import { textOf } from '@brivel/core/values';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { savePrinterUsbConfig } from '@brivel/printing';
import { act, configure, fireEvent, render } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { onTestFinished, vi } from 'vitest';
import { OWNER_PIN, startTestService, testAccount, type TestService } from '../../../../tools/test-service';
import { App } from '../app/app';
import { prepareProcess } from '../app/root';

/** What happens to a request ("VERB path?query") before it reaches the service. A failure loses it. */
export type Line = (request: string, signal: AbortSignal | null | undefined) => Promise<void>;

const STEP_MS = 200;
const CONTROL = 'button, input, [role="button"], [role="radio"], [role="tab"], [role="switch"]';

// Taken before a test stops the clock: what travels to the service needs real turns.
const nextTurn = (
  (startTimer) => () =>
    new Promise((resolve) => startTimer(resolve, 0))
)(setTimeout);

// The library would wait for a timer of its own, which stands still.
configure({ asyncWrapper: (work) => work() });

/** Those that a person could use now. By role they would take seconds to find. */
function controls(selector: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(selector)].filter(
    (element) =>
      !element.closest('[aria-hidden="true"], [inert]') &&
      element.getAttribute('aria-disabled') !== 'true' &&
      !element.hasAttribute('disabled'),
  );
}

const nameOf = (element: HTMLElement) => element.getAttribute('aria-label') ?? textOf(element.textContent);

class GivenUp extends Error {}

interface Surroundings {
  /** After so long without the control that they look for, people try again or give up. */
  readonly patienceMs?: number;
  /** What the device holds before the app starts. */
  readonly prepare?: (service: TestService) => Promise<void>;
  readonly line?: Line;
}

export async function startWholeApp({ patienceMs = 45_000, prepare, line = async () => undefined }: Surroundings = {}) {
  resetCoreState();
  const service = await startTestService();
  onTestFinished(service.close);
  testDevice.buildConfig.SERVICE_URL = service.url;
  const printers = (testDevice.printers = createFakePrinters());
  await savePrinterUsbConfig({ vendorId: 1, productId: 2 });
  await prepare?.(service);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });

  const sent: string[] = [];
  /** Reads that were sent although the same one was still on its way. */
  const repeated: string[] = [];
  const onTheirWay = new Set<string>();
  let atTheService = 0;
  testDevice.fetch = async (address, init) => {
    const request = `${init?.method ?? 'GET'} ${textOf(address).replace(service.url, '')}`;
    sent.push(request);
    if (onTheirWay.has(request) && request.startsWith('GET')) repeated.push(request);
    onTheirWay.add(request);
    await line(request, init?.signal).finally(() => onTheirWay.delete(request));
    atTheService++;
    return fetch(textOf(address), { ...init, signal: undefined }).finally(() => atTheService--);
  };

  let longestWithoutControl = 0;
  let triedAgain = 0;
  let lastControlAt = Date.now();

  async function pass(ms: number): Promise<void> {
    for (let passed = 0; passed < ms; passed += STEP_MS) {
      await act(async () => {
        await vi.advanceTimersByTimeAsync(STEP_MS);
        do await nextTurn();
        while (atTheService > 0);
      });
      if (controls(CONTROL).length > 0) lastControlAt = Date.now();
      longestWithoutControl = Math.max(longestWithoutControl, Date.now() - lastControlAt);
    }
  }

  const user = userEvent.setup({ delay: null, pointerEventsCheck: 0 });
  const click = (element: HTMLElement) => act(() => user.click(element));

  async function find(selector: string, name: string | RegExp): Promise<HTMLElement> {
    const named = (wanted: string | RegExp) =>
      controls(selector).find((each) =>
        typeof wanted === 'string' ? nameOf(each) === wanted : wanted.test(nameOf(each)),
      );
    for (let tries = 0; tries < 3; tries++) {
      for (let waited = 0; waited < patienceMs; waited += STEP_MS) {
        const found = named(name);
        if (found) return found;
        await pass(STEP_MS);
      }
      const again = named('Try again');
      if (!again) break;
      triedAgain++;
      await click(again);
    }
    throw new GivenUp(`There is no ${String(name)} among: ${controls(CONTROL).map(nameOf).join(' | ')}`);
  }

  async function press(...names: (string | RegExp)[]): Promise<void> {
    for (const name of names) {
      await click(await find(CONTROL, name));
      await pass(STEP_MS);
    }
  }

  async function type(label: string, value: string): Promise<void> {
    const field = await find('input', label);
    await act(async () => void fireEvent.change(field, { target: { value } }));
  }

  async function openRegister(): Promise<void> {
    const { email, password } = testAccount('ready');
    await type('Account', email);
    await press('Next');
    await type('Password', password);
    await press('Login', 'Select cashier Olivia Owner', 'Select station Register 1', 'Open register');
    await type('6-digit employee PIN', OWNER_PIN);
    await press('Continue', 'Open POS');
  }

  const ringUp = () => press(/^STStreet Tacos/, 'Add to cart');

  async function sellAndPrint(): Promise<void> {
    await ringUp();
    await press('Order setup', /^14 seats/, 'Close order setup');
    await press('Charge', /^\s*cash\s*cash/i, 'Pay with cash', 'C', '3', '0', '0', '0', 'Submit cash payment');
    await press('Print receipt', 'Done');
  }

  prepareProcess();
  await act(async () => void render(<App />));
  return {
    service,
    printers,
    sent,
    repeated,
    pass,
    press,
    type,
    openRegister,
    ringUp,
    sellAndPrint,
    setLine: (next: Line) => void (line = next),
    longestWithoutControl: () => longestWithoutControl,
    /** How often people had to ask for another try. */
    triedAgain: () => triedAgain,

    /** From the sign-in to the settings. Answers where the line let it go no further. */
    async work(): Promise<string | null> {
      try {
        await openRegister();
        await sellAndPrint();
        await press('Device', /^PrintersLocal/);
        return null;
      } catch (error) {
        if (error instanceof GivenUp) return error.message;
        throw error;
      }
    },
  };
}
