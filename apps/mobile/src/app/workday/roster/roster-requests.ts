import {
  type CashierMergeRequest,
  createRequestKeeper,
  type RosterUserPayload,
  UnansweredRequestError,
} from '@brivel/api';
import { generatePassword } from './generate-password';
import { rosterRepository } from './roster-repository';
import { comparable, rosterContainsSubmittedUser, type RosterUser, type StoredBusinessType } from './roster-rules';

// Changes of the staff that must be made once. They hold PINs, so none of them is ever stored.

interface Roster {
  readonly storeId: number;
  readonly businessType: StoredBusinessType;
}

interface NewStaff extends Roster {
  readonly payload: RosterUserPayload;
}

interface KnownStaff {
  readonly users: readonly RosterUser[];
  /** The lock card's form shows no roster, so whoever asks there can't know that someone is in it already. */
  readonly isShown: boolean;
}

const fetchStaff = ({ storeId, businessType }: Roster) =>
  rosterRepository.fetchUsers(storeId, businessType, { skipCache: true });

const nameOf = ({ firstName, lastName }: RosterUserPayload) => comparable(`${firstName} ${lastName ?? ''}`);

const creations = createRequestKeeper<NewStaff, KnownStaff>({
  name: 'new employee',
  thing: 'the employee',
  keptIn: 'memory',
  look: async (asked) => ({ users: await fetchStaff(asked), isShown: true }),
  isDone({ payload, businessType }, before, now) {
    const newcomers = now.users.filter(({ id }) => !before.users.some((user) => user.id === id));
    return now.isShown && rosterContainsSubmittedUser(newcomers, payload, businessType);
  },
  // Told that the PIN is taken, people try another, and have two employees.
  isSame: (earlier, asked) =>
    earlier.storeId === asked.storeId &&
    (earlier.payload.pin === asked.payload.pin || nameOf(earlier.payload) === nameOf(asked.payload)),
});

/** Under one key the service may refuse a request that isn't the first to the letter. Each goes with its request. */
const passwords = new WeakMap<NewStaff, string>();

/** Answers what was carried out: `asked`, or an earlier request for the same employee that had no answer yet. */
export async function createStaff(asked: NewStaff, known: KnownStaff): Promise<NewStaff> {
  passwords.set(asked, generatePassword());
  const { instead = asked } = await creations.send(asked, known, async (key, request) => {
    const { storeId, businessType, payload } = request;
    await rosterRepository.createUser(storeId, businessType, payload, { key, password: passwords.get(request) });
    // The service has said yes. A roster that can't be read doesn't take that back.
    const users = await fetchStaff(asked).catch(() => null);
    if (!users || rosterContainsSubmittedUser(users, payload, businessType)) return;
    throw new UnansweredRequestError('The server accepted the save, but this user did not come back in the roster.');
  });
  return instead;
}

const deletions = createRequestKeeper<Roster & { readonly userId: number }, 'there' | 'gone'>({
  name: 'employee deletion',
  thing: 'the deletion',
  keptIn: 'memory',
  look: async (asked) => ((await fetchStaff(asked)).some(({ id }) => id === asked.userId) ? 'there' : 'gone'),
  isDone: (_asked, _before, now) => now === 'gone',
});

export async function deleteStaff(userId: number, roster: Roster): Promise<void> {
  await deletions.send({ ...roster, userId }, 'there', (key) =>
    rosterRepository.deleteUser(userId, roster.businessType, key),
  );
}

/** One for each opened sheet: a later merge of the same two is meant, and moves what was rung up since. */
export function createMergeRequest() {
  const merges = createRequestKeeper<CashierMergeRequest, null>({
    name: 'cashier merge',
    thing: 'the merge',
    keptIn: 'memory',
    // The roster stays as it was, so only the service's answer tells.
    look: async () => null,
    isDone: () => false,
  });
  return (request: CashierMergeRequest) =>
    merges.send(request, null, (key) => rosterRepository.mergeCashiers(request, key));
}
