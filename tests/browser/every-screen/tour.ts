import { test } from 'vitest';
import type { PageOptions } from '../support';
import { openAppWithService } from '../support/sign-in';
import { tourDevice } from './device';
import { tourDispensarySale, tourGuests } from './dispensary';
import { tourGuestOrders, tourHostedPage, tourOpening, tourOrders, tourSale } from './restaurant';
import { visitorOf } from './visitor';
import { tourFirstSetup, tourPublicScreens } from './way-in';

/** Far more than a tour takes, for a machine that is busy with other things. */
const PATIENTLY = { timeout: 480_000 };

/** Every route that a control leads to, and the main sheets: no error on the console, no finding of axe-core. */
export function testEveryScreen(options: Required<Pick<PageOptions, 'size' | 'scheme'>>): void {
  async function begin(tourName: string) {
    const { page, service } = await openAppWithService(options);
    return { service, visitor: visitorOf(page, `${options.size}-${tourName}`) };
  }

  test('the way in, for a new business', PATIENTLY, async () => {
    const { visitor } = await begin('way-in');
    await tourPublicScreens(visitor);
    await tourFirstSetup(visitor);
  });

  test('a restaurant’s register, orders and device', PATIENTLY, async () => {
    const { visitor, service } = await begin('restaurant');
    await tourOpening(visitor, service);
    await tourSale(visitor);
    await tourOrders(visitor, service);
    await tourGuestOrders(visitor);
    await tourDevice(visitor);
    await tourHostedPage(visitor);
  });

  test('the dispensary demo’s register and guests', PATIENTLY, async () => {
    const { visitor } = await begin('dispensary');
    await tourDispensarySale(visitor);
    await tourGuests(visitor);
  });
}
