import { ApiHttpError, brivelApi, readConfigurationRow, type ConfigurationRow } from '@brivel/api';
import { readKeptSetting } from './kept-settings';

/** For a row that will be written: null only when none is stored. A failed read, taken for none, would add a second row. */
export async function readStoredRow(parameter: string): Promise<ConfigurationRow | null> {
  const reply = await brivelApi.settings.fetchConfigurationByParameter(parameter).catch((error: unknown) => {
    if (error instanceof ApiHttpError && error.status === 404) return null;
    throw error;
  });
  return readConfigurationRow(reply);
}

/** The last one read when it can't be read now. Null when there is none: every print setting has a default. */
export async function getConfigurationByParameter(parameter: string): Promise<ConfigurationRow | null> {
  return readConfigurationRow(await readKeptSetting(parameter, () => readStoredRow(parameter)));
}

/** A row without an id is created. */
export function updateConfiguration(row: ConfigurationRow): Promise<unknown> {
  return brivelApi.settings.updateConfiguration(row);
}

/** Over a row that the caller has read, of which only the id and the store are kept. */
export function writeConfigurationValue(row: ConfigurationRow | null, parameter: string, value: string) {
  return updateConfiguration({ id: row?.id, parameter, value, storeId: row?.storeId });
}

/** Reads the row first, and sends it back whole with the new value. */
export async function replaceConfigurationValue(parameter: string, value: string): Promise<unknown> {
  return updateConfiguration({ ...(await readStoredRow(parameter)), parameter, value });
}
