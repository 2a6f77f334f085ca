import { afterEach, expect, test, vi } from 'vitest';
import { device } from '@brivel/device';
import { Endpoint } from '../paths';
import { failure, scriptedService, type Script } from '../testing';
import { createBootstrapDomain } from './bootstrap';
import { createCatalogDomain } from './catalog';
import { createPaymentsDomain } from './payments';
import { createSettingsDomain } from './settings';
import { createWorkspaceDomain } from './workspace';

function setUp(script?: Script) {
  const { client } = scriptedService({
    [`GET ${Endpoint.STORE_LIST}`]: [
      { id: 1, menuId: 10 },
      { id: 2, active: false },
      { id: 3, active: true, menuId: 30 },
    ],
    [`GET ${Endpoint.TABLE_LIST}`]: ['patio'],
    [`GET ${Endpoint.STORE_ORDER_TYPES_CASHIER(3)}`]: ['takeaway'],
    [`GET ${Endpoint.PAYMENT_GATEWAY_BY_STORE(3)}`]: ['cash'],
    [`GET ${Endpoint.CONFIGURATION_BY_PARAMETER('Tax')}`]: { value: '8' },
    [`GET ${Endpoint.CONFIGURATION_BY_PARAMETER('Excise Tax')}`]: failure(404),
    'GET category/getAll/30': [{ id: 5 }],
    'GET category/getAll/40': [{ name: 'No id' }],
    'GET product/menu/30/paged?pageSize=48&pageIndex=0&categoryId=5&status=true&skipAvailabilityFilter=true': ['taco'],
    ...script,
  });
  return createBootstrapDomain(
    client,
    createWorkspaceDomain(client),
    createCatalogDomain(client),
    createPaymentsDomain(client),
    createSettingsDomain(client),
  );
}

afterEach(() => vi.unstubAllEnvs());

test('the first store marked active is loaded with the start of its menu', async () => {
  expect(await setUp().loadBootstrap()).toMatchObject({
    tables: ['patio'],
    orderTypes: ['takeaway'],
    paymentCapabilities: ['cash'],
    taxSetting: { value: '8' },
    exciseTaxSetting: null,
    categories: [{ id: 5 }],
    products: ['taco'],
  });
});

test('an unknown store is not replaced by another, and a named menu still loads', async () => {
  expect(await setUp().loadBootstrap({ storeId: 9, menuId: 40 })).toMatchObject({
    tables: [],
    orderTypes: [],
    taxSetting: null,
    categories: [{ name: 'No id' }],
    products: [],
  });
});

test('a failed read without a fallback of its own fails the whole load', async () => {
  const bootstrap = setUp({ [`GET ${Endpoint.TABLE_LIST}`]: failure(500) });
  await expect(bootstrap.loadBootstrap()).rejects.toMatchObject({ status: 500 });
});

test('the day on which the clocks go forward is 23 hours long', () => {
  vi.stubEnv('TZ', 'America/Denver');
  vi.spyOn(device.clock, 'now').mockReturnValue(Date.parse('2024-03-10T20:00:00Z'));
  expect(setUp().cdsLegacyOrderWindowMillis()).toEqual({
    fromMillis: Date.parse('2024-03-10T07:00:00Z'),
    toMillis: Date.parse('2024-03-11T06:00:00Z'),
  });
});
