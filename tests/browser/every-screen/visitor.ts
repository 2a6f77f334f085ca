import type { Locator } from 'playwright-core';
import type { AppPage } from '../support';
import { createInspection } from './inspection';

type Name = string | RegExp;

const STEP_TIMEOUT_MS = 60_000;

export type Visitor = ReturnType<typeof visitorOf>;

/** Gets from screen to screen by the controls alone, and inspects each. */
export function visitorOf(page: AppPage, tourName: string) {
  page.setDefaultTimeout(STEP_TIMEOUT_MS);
  const inspect = createInspection(page, tourName);
  const button = (name: Name) => page.getByRole('button', { name, exact: true });
  const heading = (name: Name) => page.getByRole('heading', { name, exact: true });
  const press = (name: Name) => button(name).first().click();

  return {
    page,
    inspect,
    button,
    heading,
    press,
    text: (text: Name) => page.getByText(text),

    /** The tab bar stands last, after any tab of the same name on the screen. */
    openTab: (name: Name) => page.getByRole('tab', { name, exact: true }).last().click(),

    /** A phone shows one of the register's panes at a time. */
    async showPane(name: RegExp): Promise<void> {
      const tab = page.getByRole('tab', { name });
      if (await tab.isVisible()) await tab.click();
    },

    /** Opens a page, and comes back from it. */
    async visitPage(control: Name, name: string, sign: Locator = heading(name)): Promise<void> {
      await press(control);
      await inspect(name, sign);
      await press(/^Back\b/);
    },

    /** Opens a sheet, and closes it with the Escape key. */
    async visitSheet(control: Name, name: string, title: Name = name): Promise<void> {
      const sheet = page.getByRole('dialog', { name: title, exact: true });
      await press(control);
      await inspect(name, sheet);
      await page.keyboard.press('Escape');
      await sheet.waitFor({ state: 'detached' });
    },
  };
}
