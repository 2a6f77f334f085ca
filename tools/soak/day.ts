import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { type DemoOrder, settingsOf } from '@brivel/demo';
import { sumOf } from '@brivel/sale-rules';
import { paperOf } from '../test-counter/paper';
import { type BusinessKind, regulatedUnits, startTestService, testAccount } from '../test-service';
import { createBadLine } from './bad-line';
import type { Charge, DayRecord, Visit } from './books';
import { type Chance, createChance } from '../chance';
import { runLife } from './life';
import { type Kill, type Life, type Request, SERVICE_URL, type Shop, type WaitingWork } from './protocol';
import { weatherAt } from './weather';

export interface Store {
  readonly name: string;
  readonly kind: BusinessKind;
  /** The kitchen sees each ticket while it is rung up, so most tickets have an order before they are paid. */
  readonly sendsToKitchen: boolean;
}

export interface DayPlan {
  readonly program: readonly string[];
  readonly seed: string;
  readonly store: Store;
  /** The seed of the service's words, or null for its usual ones. */
  readonly words: number | null;
  readonly kills: number;
  /** The shop's clock, which the service reads too. */
  readonly clock: { now: number };
  readonly trace: (line: string) => void;
}

/** A killed process keeps what it wrote whether or not that has reached a disk, so the wait for one proves nothing. */
const IN_MEMORY = '/dev/shm';
const SEND_TO_KITCHEN = { parameter: 'sendToKDS', value: '1' };

function drawKill(chance: Chance): Kill {
  const from = chance.pick(['start', 'start', 'reconnect', 'tender', 'tender', 'tender', 'tender', 'tender'] as const);
  if (from === 'start') return { from, skipping: 0, step: chance.between(1, 150) };
  if (from === 'reconnect') return { from, skipping: 0, step: chance.between(1, 60) };
  return { from, skipping: chance.pick([0, 0, 1, 1, 2]), step: chance.between(1, chance.pick([20, 45])) };
}

const lineOf = ({ method, url }: Request) => `${method} ${url.replace(SERVICE_URL, '')}`;

/** A new device and a new service: set up, killed again and again, and at last left in peace to send what it has. */
export async function runDay({ program, seed, store, words, kills, clock, trace }: DayPlan): Promise<DayRecord> {
  const chance = createChance(seed, 'kills');
  const service = await startTestService({ words });
  const business = service.business(testAccount('ready', store.kind).tenant);
  const line = createBadLine(service.url, createChance(seed, 'line'));
  const dataFolder = mkdtempSync(join(existsSync(IN_MEMORY) ? IN_MEMORY : tmpdir(), 'brivel-soak-'));
  const earlierOrders = new Set(business.demo().orders.map(({ id }) => id));
  const visits: Visit[] = [];
  const storedOnReader: Charge[] = [];
  const counts = { kills: 0, requests: 0, faults: 0 };
  let waiting: readonly WaitingWork[] = [];

  const shopFor = (life: Life): Shop => ({
    life: () => life,
    trace,
    async request(request) {
      const { fault, ...delivery } = await line.send(request, weatherAt(life.weatherSeed, clock.now));
      counts.requests += 1;
      if (fault) counts.faults += 1;
      trace(`${lineOf(request)}: ${fault ?? delivery.reply?.status}`);
      // Nobody reads them, and a day has tens of thousands.
      service.requests.length = 0;
      return delivery;
    },
    customer(customer) {
      const visit = (visits[customer.number - 1] ??= { customer, papers: [], cardCharges: [] });
      const known = new Map<string, unknown>(Object.entries(visit.customer));
      const news = Object.entries(customer).filter(([name, value]) => !isDeepStrictEqual(value, known.get(name)));
      visit.customer = customer;
      if (news.length > 0) trace(`customer ${customer.number}: ${JSON.stringify(Object.fromEntries(news))}`);
    },
    paper(base64) {
      const { text } = paperOf(Buffer.from(base64, 'base64'), 'escpos', false);
      if (text.trim()) visits.at(-1)?.papers.push(text);
      trace('the printer prints');
    },
    findIntent(clientSecret) {
      const issued = service.issuedIntent(clientSecret);
      if (!issued) return null;
      // The processor hears of a stored payment only at its upload.
      const charged = visits
        .flatMap(({ cardCharges }) => cardCharges)
        .some((charge) => charge.isApproved && charge.id === issued.id && !storedOnReader.includes(charge));
      return { id: issued.id, amount: issued.amountCents, status: charged ? 'succeeded' : 'requiresPaymentMethod' };
    },
    cardCharged(intent) {
      const charge = { intent, id: intent.id ?? null, isApproved: true };
      visits.at(-1)?.cardCharges.push(charge);
      if (intent.offlineDetails?.requiresUpload) storedOnReader.push(charge);
      trace(`the reader ${intent.offlineDetails?.requiresUpload ? 'stores' : 'charges'} ${intent.amount} cents`);
    },
    cardForwarded(id, isApproved) {
      Object.assign(storedOnReader.shift() ?? {}, { id, isApproved });
      trace(`the reader uploads a stored payment${isApproved ? '' : ', which is declined'}`);
    },
    killMe(step) {
      counts.kills += 1;
      trace(`KILLED ${step}`);
    },
    stuck() {
      throw new Error(`The cashier is stuck: ${JSON.stringify(visits.at(-1)?.customer)}`);
    },
    closed(work) {
      waiting = work;
    },
  });

  async function setTime(time: number): Promise<void> {
    clock.now = time;
    for (const request of await line.catchUp()) trace(`${lineOf(request)} arrives now`);
  }

  async function live(task: Life['task']): Promise<void> {
    const life: Life = {
      task,
      seed: `${seed}/${task}/${counts.kills}`,
      weatherSeed: task === 'sell' ? seed : null,
      kind: store.kind,
      dataFolder,
      startsAt: clock.now + chance.between(2000, 40_000),
      kill: task === 'sell' ? drawKill(chance) : null,
      lastCustomer: visits.at(-1)?.customer ?? null,
      storedOnReader: storedOnReader.map(({ intent }) => intent),
    };
    await runLife(program, shopFor(life), setTime);
  }

  const { tickets } = business.regulator.of();
  const unitsAtState = (order: DemoOrder) => ({
    held: sumOf(tickets, ({ orderId, status, units }) =>
      orderId === order.id && status === 'COMPLETE' ? Number(units) : 0,
    ),
    sold: regulatedUnits(business.demo(), order),
  });

  try {
    business.regulator.of().givesTickets = true;
    if (store.sendsToKitchen) settingsOf(business.demo()).configurations.unshift(SEND_TO_KITCHEN);
    await live('set up');
    while (counts.kills < kills) await live('sell');
    await live('close');
    return {
      ...counts,
      visits,
      waiting,
      orders: business.demo().orders.filter(({ id }) => !earlierOrders.has(id)),
      unitsAtState: store.kind === 'dispensary' ? unitsAtState : null,
    };
  } finally {
    await service.close();
    rmSync(dataFolder, { recursive: true, force: true });
  }
}
