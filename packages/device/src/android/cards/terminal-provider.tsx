import {
  StripeTerminalProvider,
  useStripeTerminal,
  type UseStripeTerminalProps,
} from '@stripe/stripe-terminal-react-native';
import { useEffect } from 'react';
import type { CardReaderSettings } from '../../cards/cards.types';
import { toCardAnswer } from './card-errors';
import { terminalLink } from './terminal-link';
import { toReader } from './terminal-records';

interface Props {
  readonly settings: CardReaderSettings;
}

const LOCALE = { type: 'cardLanguagePreferenceIfAvailable' } as const;
const { emit } = terminalLink.notices;

// The same functions at every draw, or the hook would subscribe anew each time.
const LISTENERS: UseStripeTerminalProps = {
  onUpdateDiscoveredReaders: (readers) => emit({ type: 'readersDiscovered', readers: readers.map(toReader) }),
  onDidChangeOfflineStatus: (status) => emit({ type: 'offlineStatusChanged', status }),
  onDidForwardPaymentIntent: (paymentIntent, error) =>
    emit({ type: 'paymentForwarded', paymentIntent, ...toCardAnswer({ error }) }),
  onDidForwardingFailure: (error) => emit({ type: 'forwardingFailed', ...toCardAnswer({ error }) }),
};

function HandOver({ settings }: Props): null {
  const terminal = useStripeTerminal(LISTENERS);
  useEffect(() => terminalLink.setMounted({ terminal, settings }), [terminal, settings]);
  useEffect(() => () => terminalLink.setMounted(null), []);
  return null;
}

export function TerminalProvider({ settings }: Props) {
  return (
    <StripeTerminalProvider tokenProvider={settings.tokenProvider} logLevel={settings.logLevel} localeConfig={LOCALE}>
      <HandOver settings={settings} />
    </StripeTerminalProvider>
  );
}
