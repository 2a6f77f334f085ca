import { brivelApi, readConfigurationRow, type ConfigurationRow } from '@brivel/api';

/** Null also when it can't be read: every print setting has a default, with which printing goes on. */
export function getConfigurationByParameter(parameter: string): Promise<ConfigurationRow | null> {
  return brivelApi.settings.fetchConfigurationByParameter(parameter).then(readConfigurationRow, () => null);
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
  return updateConfiguration({ ...(await getConfigurationByParameter(parameter)), parameter, value });
}
