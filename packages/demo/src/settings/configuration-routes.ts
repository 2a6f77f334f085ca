import { asRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { LocalDemoState } from '../commerce/state';
import { append, route, type Route, type RouteRequest } from '../routes';
import { nextSettingsId, settingsOf } from './settings-record';

function configurationRow(state: LocalDemoState, parameter: unknown): UnknownRecord | undefined {
  return settingsOf(state).configurations.find((row) => row.parameter === parameter);
}

function saveConfiguration({ state, body }: RouteRequest): UnknownRecord {
  const row = configurationRow(state, body.parameter);
  if (row) return Object.assign(row, body);
  settingsOf(state).configurations.push({ id: nextSettingsId(state), ...body });
  return body;
}

/** Takes one setting or a list of them. */
function saveCannabisSettings({ state, body, sent }: RouteRequest): unknown {
  const { cannabis } = settingsOf(state);
  for (const item of Array.isArray(sent) ? sent.map(asRecord) : [body]) {
    const row = cannabis.find(({ name }) => name === item.name);
    if (row) Object.assign(row, item);
    else cannabis.push({ id: nextSettingsId(state), ...item });
  }
  return Array.isArray(sent) ? sent : body;
}

/** The taxes are configuration rows: the field "exciseTax" is the row "Excise Tax". */
function taxSettings({ state, method, body }: RouteRequest) {
  const fieldNameOf = (row: UnknownRecord) => textOf(row.parameter).replaceAll(' ', '').toLowerCase();
  for (const [field, value] of method === 'GET' ? [] : Object.entries(body)) {
    const row = settingsOf(state).configurations.find((candidate) => fieldNameOf(candidate) === field.toLowerCase());
    if (row) row.value = textOf(value);
  }
  return { tax: configurationRow(state, 'Tax')?.value, exciseTax: configurationRow(state, 'Excise Tax')?.value };
}

function savePrepItem({ state, body }: RouteRequest): UnknownRecord {
  const now = device.clock.now();
  const { prep } = settingsOf(state);
  const item = prep.find(({ itemName }) => itemName === body.itemName);
  if (item) return Object.assign(item, body, { modifiedDate: now });
  return append(prep, { ...body, id: nextSettingsId(state), createdDate: now, modifiedDate: now });
}

export const configurationRoutes: readonly Route[] = [
  route(
    'ANY',
    'configuration/getByParameter/{text}*',
    ({ state }, parameter) => configurationRow(state, parameter) ?? { parameter, value: '0', storeId: 1 },
  ),
  route('GET', 'configuration', ({ state }) => settingsOf(state).configurations),
  route('PUT POST', 'configuration', saveConfiguration),
  route('ANY', 'cannabis-settings/getAll/*', ({ state }) => settingsOf(state).cannabis),
  route('PUT', 'cannabis-settings', saveCannabisSettings),
  route('ANY', 'tax/store/*', taxSettings),
  route('GET', 'food-prep-labels/items', ({ state }) => settingsOf(state).prep),
  route('ANY', 'food-prep-labels/items', savePrepItem),
];
