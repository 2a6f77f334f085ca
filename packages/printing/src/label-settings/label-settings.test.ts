import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, type Script, scriptAppService } from '@brivel/api/testing';
import { authStore, connectivityStore, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { DEFAULT_LABEL_STOCK_PROFILE as DEFAULT } from '../labels';
import * as settings from '.';

const SIZE = 'GET configuration/getByParameter/labelSize';
const PROFILE = 'GET configuration/getByParameter/labelStockProfile';
const workFor = (tenantSlug: string | null) => authStore.setState({ tenantSlug });

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  workFor('Acme');
});

describe('the printers', () => {
  const cloud = { brand: 'Zebra', apiKey: 'secret', tenant: 't', serialNumber: 's' };

  test('a cloud key is kept in the secure store only, also when an old list held it', async () => {
    await device.storage.setItem('printers', JSON.stringify([{ id: 1 }, cloud]));
    await settings.loadStoredPrinters();
    expect(await device.storage.getItem('printers')).not.toContain('secret');
    expect(await settings.loadStoredPrinters()).toEqual([{ id: 1 }, cloud]);

    await settings.saveStoredPrinters([{ id: 1 }]);
    expect(await device.secrets?.getItem('printers:apiKeys')).toBeNull();
  });

  test('stay with their key at the business that set them up, and are found again there', async () => {
    await device.storage.setItem('printers', JSON.stringify([cloud]));
    const places = [{}, { tenant: 'other' }, { storeId: 4 }, { storeId: null }, {}];
    const seen: unknown[] = [];
    for (const [at, place] of places.entries()) {
      await signInForTest(place);
      seen.push(await settings.loadStoredPrinters());
      if (at === 1) await settings.saveStoredPrinters([{ id: 2, apiKey: 'theirs' }]);
    }
    // What an earlier version stored is the first's.
    expect(seen).toEqual([[cloud], [], [cloud], [cloud], [cloud]]);
    await signInForTest({ tenant: ' OTHER ' });
    expect(await settings.loadStoredPrinters()).toEqual([{ id: 2, apiKey: 'theirs' }]);
  });

  test('a demo neither sees nor removes the shop’s key', async () => {
    await settings.saveStoredPrinters([cloud]);
    startLocalDemoSession('restaurant');
    const printers = await settings.loadStoredPrinters();
    expect(printers.map(({ deviceName, apiKey }) => [deviceName, apiKey])).toEqual([
      ['Demo Zebra Label Printer', undefined],
    ]);
    await settings.saveStoredPrinters(printers);
    expect(await device.secrets?.getItem('printers:apiKeys')).toBe('["secret"]');
  });

  test('the default is an enabled one that takes ZPL, a label printer first', () => {
    const off = { brand: 'Zebra', printerType: 'Label Printer', status: 'DISABLED' };
    const other = { brand: 'Dymo', printerType: 'Label Printer' };
    const receipt = { brand: 'GoDEX', printerType: 'Receipt Printer' };
    const label = { brand: 'Zebra', printerType: ' label printer ' };
    const lists = [
      [off, other],
      [off, receipt],
      [receipt, label],
    ];
    expect(lists.map(settings.pickDefaultZebraLabelPrinter)).toEqual([null, receipt, label]);
  });
});

describe('the label size', () => {
  test('follows the service, and is saved even when the service refuses', async () => {
    scriptAppService({ [SIZE]: { id: 1, value: '2x1' }, 'PUT configuration': failure(403) });
    expect(await settings.loadLabelSize()).toBe('');
    await settings.saveLabelSize('2x3');
    expect(await settings.loadLabelSize()).toBe('2x3');
    expect([await settings.loadLabelSizePreference(), await settings.loadLabelSize()]).toEqual(['2x1', '2x1']);
  });

  test('moves to the large stock once', async () => {
    workFor('wqnre4');
    const service = scriptAppService({ [SIZE]: { id: 1, value: '2.25x4' } });
    await device.storage.setItem('labelSize', '2.25x4');
    expect(await settings.loadLabelSizePreference()).toBe('2.5x4');
    await vi.waitFor(() =>
      expect(service.requests.at(-1)?.body).toEqual({ id: 1, parameter: 'labelSize', value: '2.5x4' }),
    );
    await settings.saveLabelSize('2.25x4');
    expect(await settings.loadLabelSize()).toBe('2.25x4');
  });
});

describe('the stock profile', () => {
  const strip = { ...DEFAULT, enabled: true };

  test('is the last one seen while the service fails, and the default once it has none', async () => {
    scriptAppService({ [PROFILE]: { value: JSON.stringify(strip) } });
    expect(await settings.loadLabelStockProfile()).toEqual(strip);
    for (const reply of [failure(403), { message: 'Session expired' }]) {
      scriptAppService({ [PROFILE]: reply });
      expect(await settings.loadLabelStockProfile()).toEqual(strip);
    }
    workFor('quillmar');
    expect((await settings.loadLabelStockProfile()).branding).toBe('elk-tarn');
    workFor('acme');
    scriptAppService({ [PROFILE]: failure(404) });
    expect(await settings.loadLabelStockProfile()).toEqual(DEFAULT);
    scriptAppService({ [PROFILE]: failure(403) });
    expect(await settings.loadLabelStockProfile()).toEqual(DEFAULT);
  });

  test('is the one that the device kept, though the service has never answered this version', async () => {
    await device.storage.setItem('labelStockProfile:acme', JSON.stringify(strip));
    scriptAppService({ [PROFILE]: failure(500) });
    expect(await settings.loadLabelStockProfile()).toEqual(strip);
  });

  test('keeps no label waiting while the service is known to be out of reach, and is the one just saved', async () => {
    scriptAppService({ [PROFILE]: failure(404), 'PUT configuration': {} });
    await settings.saveLabelStockProfile(strip, DEFAULT);
    scriptAppService({ [PROFILE]: heldReply().reply });
    connectivityStore.setNetworkConnected(false);
    expect(await settings.loadLabelStockProfile()).toEqual(strip);
  });

  test.each<[string, Script[string]]>([
    ['that could not be read', failure(403)],
    ['as it was before another station changed it', { id: 1, value: JSON.stringify({ ...DEFAULT, printerDpi: 203 }) }],
  ])('keeps everything else when one choice is made over the profile %s', async (_, reply) => {
    const service = scriptAppService({ [PROFILE]: reply, 'PUT configuration': {} });
    const shown = await settings.loadLabelStockProfile();
    service.script[PROFILE] = { id: 1, value: JSON.stringify({ ...strip, orientation: 'portrait', printerDpi: 203 }) };
    // The client keeps a reply for half a minute.
    sharedRequestCoordinator.invalidateAll();
    const { printerDpi: _auto, ...chosen } = { ...shown, corner: 'top-left' as const };
    const saved = await settings.saveLabelStockProfile(chosen, shown);
    expect(saved).toMatchObject({ enabled: true, orientation: 'portrait', corner: 'top-left' });
    expect(saved.printerDpi).toBe(shown.printerDpi === undefined ? 203 : undefined);
    expect(service.requests.at(-1)?.body).toMatchObject({ id: 1, value: JSON.stringify(saved) });
  });

  test('never passes from one tenant to another', async () => {
    const switching = (tenant: string) => () => {
      workFor(tenant);
      return { id: 1, value: JSON.stringify(strip) };
    };
    scriptAppService({ [PROFILE]: switching('other') });
    expect(await settings.loadLabelStockProfile()).toEqual(DEFAULT);

    const service = scriptAppService({ [PROFILE]: switching('third') });
    await expect(settings.saveLabelStockProfile(strip, DEFAULT)).rejects.toThrow('changed');
    expect(service.sent()).toEqual([PROFILE]);
    workFor(null);
    await expect(settings.saveLabelStockProfile(strip, DEFAULT)).rejects.toThrow('Sign in to a tenant');
  });
});
