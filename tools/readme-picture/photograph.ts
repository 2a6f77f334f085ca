import { startApp } from '../../tests/browser/support';
import { cashierAt } from '../../tests/browser/support/sale';
import { unlockRegister } from '../../tests/browser/support/workday';

/** The restaurant demo on a tablet, with a ticket that is ready to be charged. */
export async function photographRegister(path: string): Promise<void> {
  const app = await startApp({ page: 'production' });
  try {
    const page = await app.openPage({ size: 'tablet', scheme: 'light' });
    const cashier = cashierAt(page);
    await cashier.pressButton('Restaurant demo');
    await unlockRegister(page);
    await cashier.chooseTable('2');
    await cashier.add('Street Tacos', { option: 'Extra spicy', quantity: 2 });
    await cashier.add('Green Chile Burrito');
    // Nothing is to look pointed at.
    await page.mouse.move(0, 0);
    await page.screenshot({ path, animations: 'disabled' });
  } finally {
    await app.stop();
  }
}
