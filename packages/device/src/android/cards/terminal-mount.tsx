import { useEffect, useState, useSyncExternalStore } from 'react';
import { toError } from '../../unknown';
import { terminalLink } from './terminal-link';
import type { TerminalProvider } from './terminal-provider';

/** Draws nothing. It loads the card reader's library once the app has configured it, and keeps its provider alive. */
export function TerminalMount() {
  const settings = useSyncExternalStore(terminalLink.subscribe, terminalLink.getSettings);
  const [library, setLibrary] = useState<{ TerminalProvider: typeof TerminalProvider } | null>(null);

  useEffect(() => {
    if (!settings) return;
    // A library that fails to load costs the cards, not the register.
    import('./terminal-provider').then(setLibrary, (failure: unknown) => terminalLink.failToLoad(toError(failure)));
  }, [settings]);

  return settings && library && <library.TerminalProvider settings={settings} />;
}
