import { expect, test } from 'vitest';
import { testAccount } from '../../../tools/test-service';
import { startWholeApp } from './testing/whole-app';

const PIN = '135790';

test('a new restaurant gets from its owner to its first sale', async () => {
  const { service, type, press, sellAndPrint } = await startWholeApp();
  const { email, password, tenant } = testAccount('new');
  async function fillIn(entries: Record<string, string>): Promise<void> {
    for (const [label, text] of Object.entries(entries)) await type(label, text);
  }

  await type('Account', email);
  await press('Next');
  await type('Password', password);
  await press('Login');

  await fillIn({
    'Owner first name': 'Ana',
    'Owner last name': 'Luna',
    'Choose owner PIN': PIN,
    'Confirm owner PIN': PIN,
  });
  await press('Save my owner account', 'BBQ', 'Next');
  await fillIn({ 'Restaurant name': 'Humo & Sal', 'Contact email': 'ana@humo.test', Phone: '(575) 555-0199' });
  await press('Next');
  await fillIn({ 'Street address': '12 Plaza', City: 'Taos', State: 'nm', ZIP: '87571' });
  await press('Complete', 'Next setup step', 'I accept the current terms.', 'Next setup step');
  await type('Default tax rate (%)', '8.25');
  await press('Next setup step');
  await type('Initial drawer cash', '200');
  await press('Next setup step', 'Next setup step', 'Finish setup');
  await press('I accept the Privacy Policy.', 'I accept the Terms of Service.', 'Accept and Continue');
  await press('Select cashier Ana Luna', /^Select station/, /^Select drawer/, 'Open register');
  await type('6-digit employee PIN', PIN);
  await press('Continue', 'Open POS');
  await sellAndPrint();
  const { orders } = service.business(tenant).demo();
  expect(orders.filter(({ cashierName }) => cashierName === 'Ana Luna')).toMatchObject([{ paid: true }]);
});
