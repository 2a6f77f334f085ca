import type { Visitor } from './visitor';

/** The rows of the settings hub, and the titles of their pages. */
const SETTINGS_PAGES = {
  'Stripe reader': 'Stripe Connect',
  'Square Terminal': 'Setup Terminal',
  Printers: 'Printers',
  'Print templates': 'Protected printing templates',
  'Label designer': 'Labels',
  'Printer diagnostics': 'Printer Diagnostics',
  Scanners: 'Scanners',
  Scales: 'Network Scale',
  'Customer Display': 'Customer Display',
  'Device connection': 'Device & Network',
  'Device session': 'Device session',
};

export async function tourDevice({ inspect, button, heading, press, openTab, visitPage }: Visitor) {
  await openTab('Device work');
  await inspect('Device work', heading('Recovery review'));
  await openTab('Device');
  await inspect('Device settings', heading('Device settings'));
  for (const [row, title] of Object.entries(SETTINGS_PAGES)) await visitPage(RegExp(`^${row} `), title);

  await press(/^Help /);
  await inspect('Help', button(/Set up a receipt printer/));
  await press(/Set up a receipt printer/);
  await inspect('Guide', button('Continue'));
  await press('Save and close');
  await press('Back');
}
