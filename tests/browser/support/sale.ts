import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator } from 'playwright-core';
import type { AppPage } from './browser';
import { button } from './sign-in';

/** How the cashier works the controls. */
export type Press = (control: Locator) => Promise<void>;

export const byMouse: Press = (control) => control.click();
/** The page must have been opened with `touch`. Two taps of one place in quick succession would be a double tap. */
export const byTouch: Press = async (control) => {
  await control.tap();
  await sleep(300);
};

const MOST_TABS = 80;

/** Fails for a control that the Tab key doesn't reach. */
export const byKeyboard: Press = async (control) => {
  await control.click({ trial: true });
  const { keyboard } = control.page();
  for (let tabs = 0; tabs < MOST_TABS; tabs++) {
    if (await control.evaluate((element) => element === document.activeElement)) return keyboard.press('Enter');
    await keyboard.press('Tab');
  }
  throw new Error(`The Tab key never came to ${control.toString()}.`);
};

/** Types as a scanner does, with the keys' own times, so that a slow machine doesn't turn it into a person. */
export async function scan(page: AppPage, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const timestamp = Date.now() / 1000;
  for (const key of [...text.split(''), 'Enter']) {
    await session.send('Input.dispatchKeyEvent', {
      type: 'keyDown',
      key,
      text: key === 'Enter' ? '\r' : key,
      timestamp,
    });
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', key, timestamp });
  }
  await session.detach();
}

export const sheet = (page: AppPage, name: string) => page.getByRole('dialog', { name, exact: true });
export const limits = (page: AppPage) => page.getByRole('group', { name: 'Cannabis purchase limits' });

interface Choices {
  readonly option?: string;
  readonly quantity?: number;
}

/** The steps of a sale on an unlocked register. */
export function cashierAt(page: AppPage, press: Press = byMouse) {
  const pressButton = (name: string) => press(button(page, name));

  async function inOrderSetup(work: (setup: Locator) => Promise<void>): Promise<void> {
    const setup = sheet(page, 'Order setup');
    await pressButton('Order setup');
    await work(setup);
    await pressButton('Close order setup');
    await setup.waitFor({ state: 'detached' });
  }

  return {
    pressButton,

    /** From the category that is shown. */
    async add(product: string, { option, quantity = 1 }: Choices = {}): Promise<void> {
      await press(page.getByRole('group', { name: 'Menu Items' }).getByRole('button', { name: RegExp(`^${product}`) }));
      if (option) await press(page.getByRole('radio', { name: option }));
      for (let count = 1; count < quantity; count++) await pressButton('Increase quantity');
      await pressButton('Add to cart');
      await sheet(page, product).waitFor({ state: 'detached' });
    },

    chooseTable: (label: string) =>
      inOrderSetup((setup) => press(setup.getByRole('button', { name: RegExp(`^${label} \\d+ seats`) }))),

    attachGuest: (name: string) =>
      inOrderSetup(async (setup) => {
        const search = setup.getByRole('searchbox', { name: 'Search guest by name or phone' });
        // A phone keeps the guest folded away.
        const unfold = button(page, 'Edit order details');
        await search.or(unfold).waitFor();
        if (await unfold.isVisible()) await press(unfold);
        await search.fill(name);
        await search.press('Enter');
        await press(setup.getByRole('button', { name }));
        await setup.getByText(/^Customer attached/).waitFor();
      }),

    /** `digits` as on a till: "3000" is $30.00. */
    async tenderCash(digits: string): Promise<void> {
      await pressButton('Charge');
      await press(page.getByRole('radio', { name: /^Cash/i }));
      await pressButton('Pay with cash');
      await sheet(page, 'Cash payment').waitFor();
      if (press === byKeyboard) {
        await page.keyboard.type(digits);
        return page.keyboard.press('Enter');
      }
      for (const key of `C${digits}`) await pressButton(key);
      // With a customer display it first waits for the last tip, and takes a press without doing anything.
      await press(button(page, 'Submit cash payment').and(page.locator(':not([aria-busy="true"])')));
    },

    /** Up to the moment at which the reader takes the card. */
    async tenderCard(): Promise<void> {
      await pressButton('Charge');
      await press(page.getByRole('radio', { name: /^Card Reader/i }));
      await pressButton('Card present');
      await pressButton('Connect & Charge');
    },

    /** Records an approved card, and closes the confirmation. */
    async finishCard(): Promise<void> {
      for (const name of ['Payment Successful', 'Card payment successful']) {
        await press(sheet(page, name).getByRole('button', { name: 'Done', exact: true }));
        await sheet(page, name).waitFor({ state: 'detached' });
      }
    },

    /** Reads the confirmation, and closes it. */
    async finish() {
      const confirmation = sheet(page, 'Cash payment completed');
      const text = await confirmation.innerText();
      await pressButton('Done');
      await confirmation.waitFor({ state: 'detached' });
      const after = (label: string) => RegExp(`${label}\\s*(\\S+)`).exec(text)?.[1];
      return { orderId: Number(after('Order #')), due: after('Total due'), change: after('Change due') };
    },
  };
}
