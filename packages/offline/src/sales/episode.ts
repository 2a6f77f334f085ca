import type { OfflineEpisode } from '@brivel/api';
import {
  apiRuntimeConfig,
  askToConfirm,
  captureOfflineOwner,
  isCannabisBusinessType,
  type OfflineOwner,
} from '@brivel/core';
import { device } from '@brivel/device';
import {
  CANNABIS_OFFLINE_ACKNOWLEDGEMENT,
  OFFLINE_ACKNOWLEDGEMENT_VERSION,
  offlineCashLedger,
  RESTAURANT_OFFLINE_ACKNOWLEDGEMENT,
} from '../ledgers';
import { generateId } from '../ledgers/ids';
import { type PreparedOfflineOperator, preparedOfflineOperator } from '../operator';
import { isAtThisRegister } from '../operator/acting-cashier';
import { storeOfflineGrant } from '../operator/grants';
import { offlineBootstrap } from '../preparation';

/** The prepared operator, who must be the one working at this register. */
export async function requireOperator(owner: OfflineOwner): Promise<PreparedOfflineOperator> {
  const operator = await preparedOfflineOperator();
  owner.assertCurrent();
  if (operator && isAtThisRegister(operator)) return operator;
  throw new Error('Open this prepared register with your offline employee PIN before collecting cash.');
}

function covers(episode: OfflineEpisode, operator: PreparedOfflineOperator): boolean {
  return (
    episode.cashierId === operator.cashierId &&
    episode.stationId === operator.stationId &&
    episode.grantId === operator.grant.grantId &&
    episode.businessType === operator.businessType &&
    episode.acknowledgementVersion === OFFLINE_ACKNOWLEDGEMENT_VERSION
  );
}

function newEpisode(operator: PreparedOfflineOperator): OfflineEpisode {
  const { deviceId, storeId, cashierId, stationId, businessType, grant } = operator;
  return {
    activationId: generateId('offline'),
    deviceId,
    storeId,
    cashierId,
    stationId,
    businessType,
    grantId: grant.grantId,
    acknowledgementVersion: OFFLINE_ACKNOWLEDGEMENT_VERSION,
    acknowledgedAt: device.clock.now(),
  };
}

/** While the hosted page is open, nothing renews the menu that is kept here. */
async function priceAge(): Promise<string> {
  const saved = apiRuntimeConfig.webAppBaseUrl.trim() ? await offlineBootstrap.load() : null;
  const hours = saved ? Math.floor((device.clock.now() - saved.savedAt) / 3_600_000) : 0;
  return hours >= 1 ? `\n\nThe prices on this device are ${hours} ${hours === 1 ? 'hour' : 'hours'} old.` : '';
}

/** The episode in force. Where there is none, the cashier is first told what selling offline means. */
export async function ensureOfflineEpisode(): Promise<OfflineEpisode> {
  const owner = captureOfflineOwner();
  owner.assertCurrent();
  const operator = await requireOperator(owner);

  const { ready, missing } = await offlineBootstrap.getReadiness();
  owner.assertCurrent();
  if (!ready) throw new Error(`Offline register is not ready: ${missing.join(', ')}. Prepare it while online.`);

  const ledger = await offlineCashLedger(owner.scope);
  const open = await ledger.episode();
  owner.assertCurrent();
  if (open && covers(open, operator)) return open;

  const terms = isCannabisBusinessType(operator.businessType)
    ? CANNABIS_OFFLINE_ACKNOWLEDGEMENT
    : RESTAURANT_OFFLINE_ACKNOWLEDGEMENT;
  const isConfirmed = await askToConfirm({
    title: 'Enable offline register?',
    message: terms + (await priceAge()),
    confirm: 'I understand — enable offline',
  });
  if (!isConfirmed) {
    throw new Error('Offline mode was not enabled.');
  }
  owner.assertCurrent();

  // First: an episode without its grant would take sales that can never be uploaded.
  await storeOfflineGrant(operator.grant);
  const episode = newEpisode(operator);
  await ledger.closeEpisode();
  await ledger.activate(episode);
  owner.assertCurrent();
  return episode;
}
