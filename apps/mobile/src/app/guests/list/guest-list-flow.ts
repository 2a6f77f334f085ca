import { cashierApi } from '@brivel/api';
import { listReply } from '@brivel/catalog';
import { authStore, createExclusive, createLatest, createStore } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { guestListProfileStatus } from '@brivel/guests';
import type { GuestRecord } from '@brivel/records';
import { deletedGuests, isGuest, savedGuests } from '../guest-book';

const PAGE_SIZE = 20;
const TYPING_PAUSE_MS = 500;

interface GuestListState {
  readonly rows: readonly GuestRecord[];
  /** As it is typed. */
  readonly search: string;
  readonly needsDetails: boolean;
  readonly hasMore: boolean;
  /** The rows are not all there are, or there are none because none could be read. */
  readonly failed: boolean;
  readonly loading: boolean;
  readonly refreshing: boolean;
  readonly scannerOpen: boolean;
}

const sortedBy = ({ firstName }: GuestRecord) => trimmedText(firstName).toLowerCase();

export function createGuestListFlow() {
  const { getState, setState, subscribe } = createStore<GuestListState>({
    rows: [],
    search: '',
    needsDetails: false,
    hasMore: true,
    failed: false,
    loading: true,
    refreshing: false,
    scannerOpen: false,
  });
  const reloads = createLatest();
  let furtherPage = createExclusive();
  /** Up to where the service's guests of this search are in the list. */
  let listed = { search: '', end: 0 };
  let typingPause: ReturnType<typeof setTimeout> | undefined;

  async function appendPage(isCurrent: () => boolean): Promise<void> {
    const { storeId } = authStore.getState();
    if (!storeId) return;
    const { search, end } = listed;
    const profileStatus = guestListProfileStatus(getState().needsDetails, search);
    const pageIndex = Math.floor(end / PAGE_SIZE);
    const page = await cashierApi.guests
      .getAllByPage({ search, pageIndex, pageSize: PAGE_SIZE, storeId, profileStatus })
      .then((reply) => listReply(reply, 'The guests could not be loaded.'))
      .catch(() => null);
    if (!isCurrent()) return;
    // A failure ends the list where it is, until the next reload.
    if (!page) return setState({ hasMore: false, failed: true });
    // A guest was deleted meanwhile: they may be on this page again, and another has moved up to the one before it.
    if (listed.end !== end) return appendPage(isCurrent);
    listed = { search, end: (pageIndex + 1) * PAGE_SIZE };
    const { rows } = getState();
    // A guest added meanwhile pushes the last row of one page onto the next.
    const known = new Set(rows.map(({ id }) => id));
    const added = page.filter(isGuest).filter(({ id }) => !known.has(id));
    setState({ rows: [...rows, ...added], hasMore: page.length >= PAGE_SIZE });
  }

  async function reload(refreshing = false): Promise<void> {
    clearTimeout(typingPause);
    const isCurrent = reloads.begin();
    listed = { search: getState().search.trim(), end: 0 };
    // A page of the last list may never end, and mustn't keep this one from growing.
    furtherPage = createExclusive();
    setState({ loading: true, refreshing, failed: false, rows: [] });
    await appendPage(isCurrent);
    if (isCurrent()) setState({ loading: false, refreshing: false });
  }

  async function loadMore(): Promise<void> {
    const { hasMore, loading } = getState();
    const release = hasMore && !loading ? furtherPage.take() : null;
    if (!release) return;
    await appendPage(reloads.hold()).finally(release);
  }

  function type(search: string): void {
    setState({ search });
    clearTimeout(typingPause);
    typingPause = setTimeout(() => void reload(), TYPING_PAUSE_MS);
  }

  /** Whoever misses a new guest in the list would enter them a second time. */
  function takeSaved(guest: GuestRecord): void {
    const { rows, search, needsDetails, hasMore, loading, refreshing } = getState();
    // What is on its way may have been read before the save.
    if (loading) return void reload(refreshing);
    if (rows.some(({ id }) => id === guest.id)) {
      return setState({ rows: rows.map((row) => (row.id === guest.id ? guest : row)) });
    }
    // A search and the other tab list only some, and the service knows which.
    if (search.trim() || needsDetails) return;
    const next = rows.findIndex((row) => sortedBy(row) > sortedBy(guest));
    if (next >= 0) setState({ rows: [...rows.slice(0, next), guest, ...rows.slice(next)] });
    else if (!hasMore) setState({ rows: [...rows, guest] });
  }

  function start(): Stop {
    void reload();
    const stops = [
      authStore.subscribe((account, before) => {
        if (account.storeId !== before.storeId) void reload();
      }),
      savedGuests.subscribe(takeSaved),
      deletedGuests.subscribe((gone) => {
        const { rows, loading, refreshing } = getState();
        // What is on its way may have been read before the deletion.
        if (loading) return void reload(refreshing);
        if (!rows.some(({ id }) => id === gone)) return;
        setState({ rows: rows.filter(({ id }) => id !== gone) });
        // The first guest of the next page has moved up to the end of the last one.
        listed = { ...listed, end: Math.max(0, listed.end - 1) };
      }),
    ];
    return () => {
      for (const stop of stops) stop();
      clearTimeout(typingPause);
      reloads.cancel();
    };
  }

  return {
    getState,
    subscribe,
    start,
    type,
    loadMore: () => void loadMore(),
    refresh: () => void reload(true),
    showNeedsDetails(needsDetails: boolean): void {
      if (needsDetails === getState().needsDetails) return;
      setState({ needsDetails });
      void reload();
    },
    openScanner: () => setState({ scannerOpen: true }),
    closeScanner: () => setState({ scannerOpen: false }),
    takeOfferScan(code: string): void {
      setState({ scannerOpen: false });
      type(code);
    },
  };
}
