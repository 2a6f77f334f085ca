import { expect, test } from 'vitest';
import { failure, inTurn, type Script, scriptedService } from '../../testing';
import { createSetupWizardDomain, createWorkspaceSetupDomain } from '.';

function setUp(script?: Script) {
  const service = scriptedService(script);
  const written = () => service.requests.filter(({ method }) => method !== 'GET').map(({ body }) => body);
  return { written, ...createSetupWizardDomain(service.client), ...createWorkspaceSetupDomain(service.client) };
}

const answers = { termsAccepted: true, taxRate: ' 08.50 ', exciseTaxRate: '-1', initialCash: '200' };

test("a dispensary's answers are written in order, each over the record that the service holds", async () => {
  const { persistSetupWizard, written } = setUp({
    'GET store': [{ id: null }, { id: 4 }],
    'GET configuration/getByParameter/Tax': { id: 11, value: '5' },
    'GET configuration/getByParameter/Excise%20Tax': failure(404),
    'GET configuration/getByParameter/initialCash/4': { id: 12 },
  });
  await persistSetupWizard({ ...answers, businessType: ' Cannabis ', cannabis: { taxIncluded: false, ubi: 'U1' } });

  expect(written()).toEqual([
    { id: 11, parameter: 'Tax', value: '8.5' },
    { parameter: 'Excise Tax', value: '0' },
    { id: 12, parameter: 'initialCash', value: '200', storeId: 4 },
    { name: 'ubi', value: 'U1', storeId: 4 },
    { name: 'taxIncluded', value: '0', storeId: 4 },
    { parameter: 'terms_and_conditions', value: '1', storeId: 4 },
  ]);
});

test('a restaurant without a store or a tax rate only accepts the terms', async () => {
  const { persistSetupWizard, written } = setUp({ 'GET store': failure(404) });
  await persistSetupWizard({ ...answers, taxRate: ' ', businessType: 'restaurant', cannabis: { taxIncluded: true } });
  expect(written()).toEqual([{ parameter: 'terms_and_conditions', value: '1' }]);
});

test('a store that can’t be looked up keeps its cash float from being dropped unsaid', async () => {
  const { persistSetupWizard, written } = setUp({ 'GET store': failure(503, 'Later.') });
  await expect(persistSetupWizard(answers)).rejects.toThrow('Later.');
  expect(written()).toEqual([]);
});

test('a setup of which a part could not be written does not count as finished', async () => {
  const { persistSetupWizard, written } = setUp({ 'PUT configuration': inTurn({}, failure(400, 'No.')) });
  await expect(persistSetupWizard({ ...answers, storeId: 4 })).rejects.toThrow('No.');
  expect(written()).toMatchObject([{ parameter: 'Tax' }, { parameter: 'initialCash' }]);
});

test.each<[string, Script, object, number]>([
  ['an existing station is used', { 'GET station/store/4': [{ id: 2 }] }, { id: 2 }, 0],
  ['else one is made', { 'POST station': 6 }, { id: 6, stationName: 'station1', storeId: 4 }, 1],
  ['and looked up when the reply lacks its id', { 'GET station/store/4': inTurn([], [{ id: 7 }]) }, { id: 7 }, 1],
])('%s', async (_, script, station, writes) => {
  const { ensureStationForStore, written } = setUp(script);
  expect(await ensureStationForStore(4)).toEqual(station);
  expect(written()).toHaveLength(writes);
});

test('a drawer that cannot be found after its creation is a failure', async () => {
  await expect(setUp().ensureDrawerForStore(4)).rejects.toThrow(
    'Cash drawer was created, but no drawer id was returned.',
  );
});
