// One life of the app's process, from its start to its kill.
import { offlineBootstrap } from '@brivel/offline';
import { CASHIER_PIN, OWNER_PIN } from '../../test-service/accounts';
import { createChance } from '../../chance';
import type { WaitingWork } from '../protocol';
import { installCards } from './card-reader';
import { createCashier } from './cashier';
import { installClock, pause } from './clock';
import { type RunningApp, setUpDevice, startApp } from './running-app';
import { shop } from './shop-link';
import { installDevice } from './soak-device';
import { countSteps } from './steps';
import { readWaitingWork } from './waiting-work';

const LONGEST_LIFE_MS = 60 * 60_000;
const LAST_UPLOADS_MS = 3 * 60_000;

const life = shop('life');
const runUntil = installClock(life.startsAt);
const surroundings = { life, chance: createChance(life.seed), steps: countSteps(life.kill), mayStorageFail: false };

/** Both cashiers let the register send what they have sold. */
async function closeShop(app: RunningApp, cashier: ReturnType<typeof createCashier>): Promise<WaitingWork[]> {
  const waiting = new Map<string, WaitingWork>();
  for (const pin of [CASHIER_PIN, OWNER_PIN]) {
    await cashier.takeOver(pin);
    await app.offlineWork.retryNow();
    await pause(LAST_UPLOADS_MS);
  }
  for (const pin of [CASHIER_PIN, OWNER_PIN]) {
    await cashier.takeOver(pin);
    for (const work of await readWaitingWork()) waiting.set(JSON.stringify(work), work);
  }
  return [...waiting.values()];
}

async function live(): Promise<void> {
  installDevice(surroundings);
  installCards(surroundings);
  if (life.task === 'set up') await setUpDevice(life.kind);
  const app = await startApp();
  app.onReconnect(() => surroundings.steps.reach('reconnect'));
  const cashier = createCashier(app, surroundings);

  while (life.task === 'sell' || !cashier.isIdle()) await cashier.act(life.task === 'sell');
  if (life.task === 'set up') {
    // A dispensary finds offline only the guests that it has seen.
    app.register.actions.onGuestSearchChange('555');
    await app.register.actions.onGuestSearch();
    while (!(await offlineBootstrap.isReady())) await pause(1000);
  }
  shop('closed', life.task === 'close' ? await closeShop(app, cashier) : []);
  process.exit(0);
}

// A failure that nobody in the app handles ends the process, and with it the run.
void live();
void runUntil(life.startsAt + LONGEST_LIFE_MS).then(() => {
  shop('stuck');
});
