import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { ProductDetail } from '@brivel/records';
import { beforeEach, expect, test } from 'vitest';
import { createPriceTierFollower, loadProductPriceTierForRecord, priceTierStatus } from '.';

const TIERS = 'GET price-tier/getAll/8';
const TIER = { id: '12', oneGram: 10 };
const FLOWER = { id: 4, priceTierId: 12, categoryModel: { menuId: 8 } };

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each<[string, Partial<ProductDetail>, object, string[]]>([
  ["the menu's", {}, { id: 12, tier: TIER }, [TIERS]],
  ['the embedded one', { priceTierModelList: [{ id: 12 }] }, { id: 12, tier: { id: 12 } }, []],
  ['none without an id', { priceTierId: 0 }, { id: null, tier: null }, []],
  ['missing without a menu', { categoryModel: null }, { id: 12, tier: null }, []],
  ['missing when the menu lacks it', { priceTierId: 13 }, { id: 13, tier: null }, [TIERS]],
])("a product's tier is %s", async (_, product, found, sent) => {
  const service = scriptAppService({ [TIERS]: [TIER] });
  expect([await loadProductPriceTierForRecord({ ...FLOWER, ...product }), service.sent()]).toEqual([found, sent]);
});

test('a failed load leaves the tier unavailable until a retry finds it', async () => {
  const service = scriptAppService({ [TIERS]: inTurn(failure(403), [TIER]) });
  const follower = createPriceTierFollower();
  const status = () => priceTierStatus(FLOWER, follower.getState().load);
  follower.follow(FLOWER, false);
  expect([status().loading, service.sent()]).toEqual([true, []]);

  follower.follow(FLOWER, true);
  await settle();
  follower.follow({ ...FLOWER, name: 'Renamed' }, true);
  expect(status()).toEqual({ id: 12, tier: null, loading: false, unavailable: true });

  follower.retry();
  expect(status()).toMatchObject({ loading: true, unavailable: false });
  await settle();
  expect(status()).toEqual({ id: 12, tier: TIER, loading: false, unavailable: false });
});

test("the last product's late answer does not take the place of this one's", async () => {
  const first = heldReply();
  scriptAppService({ [TIERS]: first.reply, 'GET price-tier/getAll/9': [{ id: 12, oneGram: 7 }] });
  const next = { ...FLOWER, id: 5, menuId: 9 };
  const follower = createPriceTierFollower();
  follower.follow(FLOWER, true);
  follower.follow(next, true);
  await settle();
  await first.release([TIER]);

  expect(priceTierStatus(next, follower.getState().load).tier).toEqual({ id: 12, oneGram: 7 });
  expect(priceTierStatus(FLOWER, follower.getState().load)).toMatchObject({ tier: null, loading: true });
});
