import { failure, heldReply, inTurn, type Script, scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { discoverMobileRldImports, mobileRldProductImporter } from '@brivel/regulator';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { type } from '../../../testing/controls';
import { MobileRldImportNotice } from './mobile-rld-import-notice';

const ADMIN = 'POST cannabis-compliance/admin/stores/3';
const SYNC = `${ADMIN}/rld/inventory-sync`;
const SETUP = `${ADMIN}/rld/inventory-setup`;
const CATALOG = 'GET product/menu/1/pos-catalog?slimCategories=true&refresh=true&storeId=3';
const IMPORT = 'Import Now, Set Up Later';

const BULK = { inventoryId: 70, productId: 1, productName: 'Bulk', strainName: 'haze', availableQuantity: 28 };
const GUMMY = { inventoryId: 71, productId: 2, productName: 'Gummy', barCode: 'G-555', availableQuantity: 0 };
const BROKEN = { inventoryId: 72, productName: 'Vape', setupStatus: 'READY' };
const found = (...pendingSetup: object[]) => ({ categoryId: 4, pendingSetup });

const discover = (open = false) => act(() => discoverMobileRldImports(3, 1, open, false));
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const isImportOff = () => screen.getByRole('button', { name: IMPORT }).getAttribute('aria-disabled') === 'true';

async function show(script: Script) {
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
  const service = scriptAppService({
    'GET cannabis-compliance/stores/3/capabilities': { activeProvider: 'RLD' },
    'GET cannabis-compliance/inventory?storeId=3&roomType=retail': { inventory: [] },
    [CATALOG]: { products: [] },
    ...script,
  });
  render(<MobileRldImportNotice />);
  return service;
}

test('choices outlast closing and a new discovery, go out as chosen, and the job is followed to its end', async () => {
  const setup = heldReply();
  const service = await show({ [SYNC]: found(BULK, GUMMY), [SETUP]: setup.reply });
  await discover();
  screen.getByText('1 selected · 1 in stock');
  screen.getByText('1 product name clarified');

  type('Product name for inventory 70', ' ');
  screen.getByText('Enter a product name.');
  expect(isImportOff()).toBe(true);
  type('Product name for inventory 70', ' Haze 28g ');
  fireEvent.click(screen.getByRole('switch', { name: 'Include Gummy' }));
  press('Receive all into Back Stock');
  press('Waste Stock for inventory 71');
  type('Search RLD products', 'g-555');
  screen.getByText('Showing 1 of 2 products');

  press('Close RLD product import');
  screen.getByText('2 to import · 0 to repair');
  await discover(true);
  press(IMPORT);
  await screen.findByText('0 of 2 processed · 0 imported');
  await act(() => setup.release({}));
  expect(screen.getByRole('progressbar', { name: 'Import progress' }).getAttribute('aria-valuenow')).toBe('1');
  await act(() => setup.release(failure(400, 'Bad type.')));
  expect(service.requests.filter(({ path }) => SETUP.endsWith(path)).map(({ body }) => body)).toMatchObject([
    { inventoryId: 70, categoryId: 4, productName: 'Haze 28g', stockRoom: 'BACK_STOCK' },
    { inventoryId: 71, productName: 'Gummy', stockRoom: 'WASTE' },
  ]);

  await screen.findByText('Import needs attention');
  press('View details');
  expect(screen.getByText('Gummy').parentElement?.textContent).toBe('Gummy: Bad type.');
  Object.assign(service.script, { [SETUP]: {}, [SYNC]: found() });
  press('Retry remaining');
  await act(mobileRldProductImporter.whenIdle);
  screen.getByText('2 of 2 imported');
  press('Dismiss import notification');
  expect(screen.queryByRole('status')).toBeNull();
});

test('a failed discovery and a failed repair can be tried again, and the last repair closes the workspace', async () => {
  await show({
    [SYNC]: inTurn(failure(400, 'Regulator is down.'), found(BROKEN)),
    [`${ADMIN}/inventory/72/compliance-profile/repair`]: inTurn(failure(400, 'No mapping.'), {}),
  });
  await discover(true);
  screen.getByText('Regulator is down.');
  press('Try again');
  await screen.findByText('RLD package: No amount · No mg THC/package');
  expect(screen.queryByText(IMPORT)).toBeNull();

  press('Repair compliance profile for inventory 72');
  await screen.findByText('No mapping.');
  press('Repair compliance profile for inventory 72');
  await waitFor(() => expect(screen.queryByText(/RLD/)).toBeNull());
});

test("a catalog load is announced, and the next sign-in sees nothing of the last one's review", async () => {
  const catalog = heldReply();
  const service = await show({ [SYNC]: found(BULK), [CATALOG]: catalog.reply });
  void discoverMobileRldImports(3, 1);
  await screen.findByText('Syncing DAV2I inventory');
  await waitFor(() => expect(service.sent()).toContain(CATALOG));
  await act(() => catalog.release({ products: [] }));
  type('Product name for inventory 70', 'Mine');

  await act(() => signInForTest({ token: 'other' }));
  expect(screen.queryByText(/RLD/)).toBeNull();
  service.script[CATALOG] = { products: [] };
  await discover();
  screen.getByDisplayValue('Haze Bulk Flower');
});
