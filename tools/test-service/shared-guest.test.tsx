// Guests are served at the register and under Orders in turn, in random sequences. What one place takes off is never charged
// by the other, what one adds is never lost without a word, and the register takes the next guest.
import { brivelApi, MOBILE_API_RETRY_POLICY } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { resetOfflineState } from '@brivel/offline/testing';
import { beforeEach, onTestFinished, test, vi } from 'vitest';
import { createChance } from '../chance';
import { type BusinessKind, startTestService } from '.';
import { loadedRegister, signIn } from './online-register';
import { createGuest, type Shop } from './shared-guest';

/** From here on, few days show many of the faults that such a sequence can have. */
const FIRST_DAY = 40;
/** `DAYS=500 npx vitest run shared-guest` serves more of them in each business. */
const DAYS = Number(process.env.DAYS ?? 16);
/** Enough for all of them. */
const STOCK = 100_000;

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
  // The client's own waits between the sends of one request would add up to minutes.
  vi.spyOn(MOBILE_API_RETRY_POLICY, 'baseBackoffMs', 'get').mockReturnValue(1);
});

async function openShop(kind: BusinessKind): Promise<Shop> {
  const service = await startTestService();
  onTestFinished(() => service.close());
  const business = await signIn(service, kind);
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
  for (const { productCannabisModel } of business.demo().products) {
    Object.assign(productCannabisModel ?? {}, { rldAvailableQuantity: STOCK, storeAvailableQuantity: STOCK });
  }
  return { kind, service, business, register: await loadedRegister() };
}

test.each<BusinessKind>(['restaurant', 'shop', 'dispensary'])(
  'the guests of a %s pay for what they want, wherever they are served',
  async (kind) => {
    const shop = await openShop(kind);
    for (let day = FIRST_DAY; day < FIRST_DAY + DAYS; day++) {
      const guest = createGuest(shop, createChance(day, kind));
      await guest.visit().catch((cause: unknown) => {
        throw new Error(`Day ${day} went wrong:\n${guest.steps.join('\n')}`, { cause });
      });
    }
  },
  3_600_000,
);
