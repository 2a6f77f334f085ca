import { createStore, randomBase36, type ReadableStore } from '@brivel/core';
import { device } from '@brivel/device';
import type { PlaceAddress } from './place-address';
import { SHORTEST_ADDRESS_QUERY, type PlacesClient, type PlaceSuggestion } from './places-client';

const TYPING_PAUSE_MS = 300;

/** The form above which the search stands. */
export interface AddressForm {
  readonly client: PlacesClient | null;
  readonly disabled?: boolean;
  readonly onSelect: (address: PlaceAddress) => void;
  /** True while a picked place is being looked up: a save would miss the address. */
  readonly onBusyChange?: (busy: boolean) => void;
}

export interface AddressSearchState {
  readonly query: string;
  readonly suggestions: readonly PlaceSuggestion[];
  readonly help: string;
  readonly busy: boolean;
}

export interface AddressSearch extends ReadableStore<AddressSearchState> {
  /** Tells the search how the form stands now. */
  readonly follow: (form: AddressForm) => void;
  readonly type: (text: string) => void;
  readonly pick: (suggestion: PlaceSuggestion) => Promise<void>;
  /** Ends whatever is waiting or on its way, and closes the list. The typed text and the help stay. */
  readonly interrupt: () => void;
}

function newSession(): string {
  return `${device.clock.now().toString(36)}-${randomBase36()}-${randomBase36()}`;
}

export function createAddressSearch(initialForm: AddressForm): AddressSearch {
  const store = createStore<AddressSearchState>({
    query: '',
    suggestions: [],
    help: 'Search with Google or enter the address below.',
    busy: false,
  });
  let form = initialForm;
  let session = newSession();
  let work = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** The answer both cancels the next request and tells whether its reply is still wanted. */
  function overtake(): AbortSignal {
    clearTimeout(timer);
    work.abort();
    work = new AbortController();
    return work.signal;
  }

  function interrupt(): AbortSignal {
    const signal = overtake();
    store.setState({ suggestions: [], busy: false });
    form.onBusyChange?.(false);
    return signal;
  }

  async function suggest(client: PlacesClient, text: string, signal: AbortSignal): Promise<void> {
    store.setState({ busy: true });
    const suggestions = await client.suggest(text, session, signal).catch(() => null);
    if (signal.aborted) return;
    if (!suggestions) {
      store.setState({ busy: false, help: 'Google search is unavailable. You can enter the address below.' });
      return;
    }
    const help =
      suggestions.length > 0
        ? 'Choose your address below.'
        : 'No addresses found. Try another search or enter it below.';
    store.setState({ busy: false, suggestions, help });
  }

  function type(query: string): void {
    const signal = interrupt();
    const { client } = form;
    if (!client || query.trim().length < SHORTEST_ADDRESS_QUERY) {
      store.setState({ query, help: 'Enter at least 3 characters, or fill in the address below.' });
      return;
    }
    store.setState({ query });
    timer = setTimeout(() => void suggest(client, query, signal), TYPING_PAUSE_MS);
  }

  async function pick({ id, label }: PlaceSuggestion): Promise<void> {
    const { client, disabled } = form;
    if (!client || disabled) return;
    const signal = overtake();
    const endedSession = session;
    session = newSession();
    store.setState({ query: label, suggestions: [], busy: true });
    form.onBusyChange?.(true);

    const address = await client.resolve(id, endedSession, signal).catch(() => null);
    if (signal.aborted) return;
    if (!address) {
      store.setState({ help: 'Could not fill this address. Try again or enter it below.' });
    } else if (!form.disabled) {
      form.onSelect(address);
      store.setState({ help: 'Address filled in. Review the details and add an apartment or suite below.' });
    }
    store.setState({ busy: false });
    form.onBusyChange?.(false);
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    follow(latest) {
      form = latest;
    },
    type,
    pick,
    interrupt: () => void interrupt(),
  };
}
