import { createOrder } from '@brivel/demo';
import { testAccount, type TestService } from '../../../tools/test-service';
import { card, openRegister } from '../support/register';
import { cashierAt, sheet } from '../support/sale';
import { field, signInWithPassword } from '../support/sign-in';
import { enterPin, lockCard, openPos, OWNER_PIN } from '../support/workday';
import type { Visitor } from './visitor';

const { email, tenant } = testAccount('two-stores');

export async function tourOpening({ page, inspect, button, press, visitSheet }: Visitor, service: TestService) {
  const business = service.business(tenant);
  business.demo().requireOpeningTillCount = true;
  for (const drawer of business.drawers) drawer.status = 'CLOSED';
  await signInWithPassword(page, email);
  const store = page.getByRole('radio').first();
  await inspect('Store selection', page.getByRole('radio', { name: /Riverside/ }));
  await store.click();
  await inspect('Workspace', card(page, 'station', 'Register 1'));
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await button('Choose your name').click({ trial: true });
  await inspect('Lock', lockCard(page));
  await visitSheet('New employee', 'New employee');
  await enterPin(page, OWNER_PIN);
  await inspect('Workday choices', button('Open POS'));
  await openPos(page);
  await inspect('Opening till', field(page, 'Opening cash amount'));
  await field(page, 'Opening cash amount').fill('150');
  await press('Save count and open till');
}

export async function tourSale({ page, inspect, button, heading, press, showPane, visitSheet }: Visitor) {
  const cashier = cashierAt(page);
  await inspect('Register', button(/^Street Tacos/));
  await visitSheet('Device status', 'Device status');
  await visitSheet(/^Street Tacos/, 'Product', 'Street Tacos');
  await visitSheet('Actions for Quesadilla', 'Product actions', 'Quesadilla');
  await press('Actions for Quesadilla');
  await visitSheet('Quick price', 'Add a price');
  await press('Actions for Quesadilla');
  await visitSheet('Availability', 'Mark unavailable');
  await cashier.add('Street Tacos', { option: 'Extra spicy', quantity: 2 });
  await cashier.add('Green Chile Burrito');
  await press('Keypad');
  await inspect('Keypad', button('+ Add to Cart'));
  await press('Pack deals');
  await inspect('Pack deals', heading('Pack Deals'));
  await press('Mexican Favorites');
  await visitSheet('Order setup', 'Order setup');
  await cashier.chooseTable('1');

  await showPane(/^Cart/);
  await inspect('Cart', button('Clear cart'));
  await visitSheet('Add discount for Street Tacos', 'Add discount');
  await visitSheet('Set Discount/Coupon', 'Set Discount/Coupon');
  await visitSheet('Print all labels', 'Print all labels');
  await press('Charge');
  await page.getByRole('radio', { name: /^Card Reader/i }).click();
  await press('Card present');
  await inspect('Card reader', button('Connect & Charge'));
  await sheet(page, 'Card Reader Checkout').getByRole('button', { name: 'Cancel' }).click();
  await press('Charge');
  await page.getByRole('radio', { name: /^Cash/i }).click();
  await inspect('Charge', button('Pay with cash'));
  await press('Pay with cash');
  await inspect('Cash payment', sheet(page, 'Cash payment'));
  for (const key of 'C5000') await press(key);
  await press('Submit cash payment');
  await inspect('Cash paid', sheet(page, 'Cash payment completed'));
  await cashier.finish();

  await press('Order setup');
  await press('Shift End');
  await inspect('Shift end', heading(/^End shift for/));
  await press('Cancel');
  await press('Close order setup');
}

export async function tourOrders(visitor: Visitor, service: TestService) {
  const { inspect, button, press, openTab, visitPage, visitSheet } = visitor;
  const { id } = createOrder(service.business(tenant).demo(), {
    customerId: 102,
    orderDetails: [{ productId: 1, productName: 'Street Tacos', basePrice: 9.5, quantity: 3 }],
    tax: 2.35,
    totalAmount: 30.85,
  });
  const saved = RegExp(`^#${id}`);
  await openTab('Orders');
  await inspect('Orders', button(saved));
  await press(saved);
  await inspect('Saved order', button('Split by Item'));
  await visitSheet('Add', 'Add Product');
  await visitSheet('Add Tip', 'Update Tip');
  await visitPage('Split by Item', 'Split by item', button('Move part of Street Tacos'));
  await visitPage('Split by Amount', 'Split by amount', button(/^Half/));
  await press('Back');

  await openTab(/^Paid/);
  await press(/^#\d+ .*Paid$/);
  await inspect('Paid order', button('Refund'));
  await visitSheet('Refund', 'Refund Payment');
}

/** The demo keeps no list of a guest's orders. */
export async function tourGuestOrders({ inspect, button, press, openTab }: Visitor) {
  await openTab('Guests');
  await press(/^Elena Montoya/);
  await press('Actions');
  await press('Order History');
  await button('Refresh orders').waitFor();
  await inspect('Guest orders', button(/^Order #\d+/));
}

/** The product's editor is a page of the web register, which stands here for all of them. */
export async function tourHostedPage({ inspect, text, press, openTab, showPane }: Visitor) {
  await openTab('Register');
  await showPane(/^Products/);
  await press('Actions for Quesadilla');
  await press('Edit Product');
  await inspect('Hosted page', text(/^Available in the main app/));
}
