// One life of the app's process, from its start to its kill.
import { offlineBootstrap } from '@brivel/offline';
import { createChance } from '../chance';
import { installCardReader } from './card-reader';
import { createCashier } from './cashier';
import { installClock, pause } from './clock';
import { setUpDevice, startApp } from './running-app';
import { shop } from './shop-link';
import { installDevice } from './soak-device';
import { countSteps } from './steps';
import { readWaitingWork } from './waiting-work';

const LONGEST_LIFE_MS = 60 * 60_000;
const LAST_UPLOADS_MS = 3 * 60_000;

const life = shop('life');
const runUntil = installClock(life.startsAt);
const surroundings = { life, chance: createChance(life.seed), steps: countSteps(life.kill) };

async function live(): Promise<void> {
  installDevice(surroundings);
  installCardReader(surroundings);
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
  } else {
    await app.offlineWork.retryNow();
    await pause(LAST_UPLOADS_MS);
  }
  shop('closed', await readWaitingWork());
  process.exit(0);
}

// A failure that nobody in the app handles ends the process, and with it the run.
void live();
void runUntil(life.startsAt + LONGEST_LIFE_MS).then(() => {
  shop('stuck');
});
