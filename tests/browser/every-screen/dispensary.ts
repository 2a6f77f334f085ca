import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { cashierAt, limits, sheet } from '../support/sale';
import { field } from '../support/sign-in';
import { unlockRegister } from '../support/workday';
import type { Visitor } from './visitor';

const shareInSight = (control: Locator): Promise<number> =>
  control.evaluate(
    (element) =>
      new Promise((resolve) => {
        new IntersectionObserver(([entry]) => resolve(entry?.intersectionRatio ?? 0)).observe(element);
      }),
  );

export async function tourDispensarySale({ page, inspect, button, press, showPane, visitSheet }: Visitor) {
  const cashier = cashierAt(page);
  await field(page, 'Account').fill('cannabis@brivel.test');
  await press('Next');
  await unlockRegister(page);
  await inspect('Product import', button('Import Now, Set Up Later'));
  await press('Close RLD product import');
  await inspect('Register', button(/^Mesa Sunrise 1g/));
  // The offer to import floats over the products; the scroll button and the last of theirs must come out from under it.
  await button('Review').waitFor();
  await button('Scroll down for more').click({ trial: true });
  await button('Load More').click({ trial: true });
  // Of its own accord the browser scrolls only to what is out of sight as a whole, and here the next one is cut in half.
  await button('Pre-Rolls Packaged').focus();
  await page.keyboard.press('Tab');
  expect(await shareInSight(page.locator(':focus'))).toBeCloseTo(1);
  await press('Bundles');
  await press('Cannabis Packaged');
  await visitSheet(/^Mesa Sunrise 1g/, 'Product', 'Mesa Sunrise 1g');
  await cashier.add('Mesa Sunrise 1g');
  await cashier.add('Juniper Dusk 1g');
  await cashier.attachGuest('Elena Montoya');
  await press('Order setup');
  await inspect('Order setup', sheet(page, 'Order setup'));
  await press('Close order setup');
  await showPane(/^Cart/);
  await inspect('Cart', limits(page));
}

export async function tourGuests({ page, inspect, button, heading, press, openTab, visitPage }: Visitor) {
  await openTab('Guests');
  await inspect('Guests', button(/^Elena Montoya/));
  await visitPage('New Guest', 'Add Guest');
  await press('Scan ID');
  await openTab('Manual');
  await inspect('ID Scanner', heading('ID Scanner'));
  await press('Back');

  await press(/^Elena Montoya/);
  await inspect('Guest details', heading('Personal Information'));
  await press('Actions');
  await inspect('Guest actions', sheet(page, 'Guest Actions'));
}
