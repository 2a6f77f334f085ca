import { brivelApi, type Id, type StationScale } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import { asRecord, isRecord, numberOr, trimmedText } from '@brivel/core/values';
import { demoHardwareStorage, type ScaleEntry, withinPatience } from '@brivel/printing';
import { defaultScalePort, isScaleModel, OHAUS_SCOUT_MODEL, scaleModelName, type ScaleModel } from './scale-models';

export interface MobileScaleConfig extends StationScale {
  readonly model: ScaleModel;
}

/** Reads the service's record or the device's copy. No record at all gives the unconfigured default. */
export function normalizeMobileScaleConfig(stored: unknown, storeId: number, stationId: Id): MobileScaleConfig {
  const record = asRecord(stored);
  const model = isScaleModel(record.model) ? record.model : OHAUS_SCOUT_MODEL;
  const host = trimmedText(record.host);
  const port = numberOr(record.port, 0);
  return {
    configured: Boolean(record.configured) && host !== '',
    storeId,
    stationId,
    name: trimmedText(record.name) || scaleModelName(model),
    host,
    port: port > 0 ? port : defaultScalePort(model),
    model,
    lockMode: record.lockMode !== false,
  };
}

/** Take it before the first wait: another business may be signed in by the time that the service answers. */
function copyKey(storeId: number, stationId: Id): ScaleEntry {
  return `brivel:scale:v1:${getActiveCashierSession().tenantName || 'unknown'}:${storeId}:${stationId}`;
}

async function keepCopy(key: ScaleEntry, config: MobileScaleConfig): Promise<MobileScaleConfig> {
  await demoHardwareStorage.setItem(key, JSON.stringify(config));
  return config;
}

async function acceptReply(
  key: ScaleEntry,
  reply: unknown,
  storeId: number,
  stationId: Id,
): Promise<MobileScaleConfig> {
  // Any other record would put the unconfigured default in the copy's place, and the scale be lost offline too.
  if (!isRecord(reply) || !('configured' in reply)) {
    throw new Error('No scale configuration was found for this register.');
  }
  if (reply.storeId != null && Number(reply.storeId) !== storeId) {
    throw new Error('The selected register belongs to a different location.');
  }
  return keepCopy(key, normalizeMobileScaleConfig(reply, storeId, stationId));
}

/**
 * The register's scale by the service, or by the device's copy while the service can't be asked. In a sale a guest waits
 * with the goods on the scale, so with `onNewer` the copy serves after a moment, and a late answer that differs follows.
 */
export async function loadMobileScaleConfig(
  storeId: number,
  stationId: Id,
  onNewer?: (config: MobileScaleConfig) => void,
): Promise<MobileScaleConfig> {
  const key = copyKey(storeId, stationId);
  const copy = await demoHardwareStorage.getItem(key);
  const asked = brivelApi.settings.fetchScaleForStation(stationId);
  const accepted = asked.then((reply) => acceptReply(key, reply, storeId, stationId));
  // Its failure is told below, to whoever still waits.
  accepted.catch(() => undefined);
  try {
    await (onNewer ? withinPatience(asked, copy !== null) : asked);
  } catch (error) {
    if (!copy) throw error;
    const kept = normalizeMobileScaleConfig(JSON.parse(copy), storeId, stationId);
    accepted.then(
      (config) => JSON.stringify(config) !== JSON.stringify(kept) && onNewer?.(config),
      () => undefined,
    );
    return kept;
  }
  return accepted;
}

export async function saveMobileScaleConfig(config: MobileScaleConfig): Promise<MobileScaleConfig> {
  const { storeId, stationId } = config;
  const key = copyKey(storeId, stationId);
  const reply = await brivelApi.settings.saveScaleForStation(stationId, config);
  // The service may accept a scale and answer with less than its record.
  return keepCopy(key, normalizeMobileScaleConfig({ ...config, ...asRecord(reply) }, storeId, stationId));
}

export async function deleteMobileScaleConfig(storeId: number, stationId: Id): Promise<void> {
  const key = copyKey(storeId, stationId);
  await brivelApi.settings.deleteScaleForStation(stationId);
  await demoHardwareStorage.removeItem(key);
}
