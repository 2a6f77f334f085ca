import { TEST_RLD_TOKEN, testAccount } from '../../../tools/test-service';
import { enterAccount, field, signInWithPassword } from '../support/sign-in';
import type { Visitor } from './visitor';

const NEW_PIN = '135790';

export async function tourPublicScreens({ page, inspect, heading, press, openTab, visitPage }: Visitor) {
  await inspect('Login', heading('Welcome User'));
  await openTab('Demo');
  await inspect('Demo access', heading('Start your demo'));
  await openTab('Home');
  await visitPage('Create workspace', 'New business');
  await enterAccount(page, testAccount('ready').email);
  await inspect('Password', heading('Enter Password'));
  await visitPage('Retrieve here', 'Forgot Password');
  await press('Back');
}

/** A new dispensary passes every step that can stand before the register, but for the store and the till. */
export async function tourFirstSetup({ page, inspect, heading, button, text, press }: Visitor) {
  async function fillIn(entries: Record<string, string>): Promise<void> {
    for (const [label, value] of Object.entries(entries)) await field(page, label).fill(value);
    await page.keyboard.press('Enter');
  }

  await signInWithPassword(page, testAccount('new', 'dispensary').email);
  await inspect('Owner setup', field(page, 'Owner first name'));
  await fillIn({
    'Owner first name': 'Ana',
    'Owner last name': 'Luna',
    'Choose owner PIN': NEW_PIN,
    'Confirm owner PIN': NEW_PIN,
  });
  await inspect('Onboarding', text('Your existing account type will be preserved.'));
  await press('Next');
  await inspect('Onboarding business', field(page, 'Business name'));
  await fillIn({ 'Business name': 'High Desert', 'Contact email': 'ana@desert.test', Phone: '' });
  await fillIn({ 'Street address': '7 Mesa Road', City: 'Taos', ZIP: '87571' });

  await inspect('Setup wizard', heading('Setup Wizard'));
  await press('Next setup step');
  await inspect('Setup terms', text('Terms of Service of the test service.'));
  await page.getByRole('switch', { name: 'I accept the current terms.' }).click();
  await press('Next setup step');
  await fillIn({ 'Default tax rate (%)': '8.25', 'Cannabis excise tax (%)': '13' });
  await fillIn({ 'Initial drawer cash': '150' });
  await page.getByRole('checkbox', { name: 'Retailer' }).click();
  await inspect('Setup integration', heading('Integration'));
  await fillIn({ 'State license number': 'VIC-2026-0001' });
  await press('Connect NM RLD');
  await fillIn({ 'NM RLD bearer token': TEST_RLD_TOKEN });
  await text('Production readiness: BLOCKED').waitFor();
  await press('Next setup step');
  await press('Finish setup');

  await inspect('Legal terms', heading('Review Brivel legal terms'));
  for (const consent of await page.getByRole('switch').all()) await consent.click();
  await press('Accept and Continue');
  await inspect('Regulator gate', button('Repair all 3 profiles'));
}
