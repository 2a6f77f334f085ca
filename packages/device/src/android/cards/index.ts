import { NativeModules } from 'react-native';
import { noCardReader } from '../../cards/no-cards';
import { consoleLog } from '../../log';
import { permissions } from '../permissions';
import { createTerminalCardReader } from './card-reader';
import { terminalLink } from './terminal-link';

export { keyedCard } from './keyed-card';

// Importing the library throws where its native half is absent.
export const cardReader = NativeModules.StripeTerminalReactNative
  ? createTerminalCardReader({
      link: terminalLink,
      permissions,
      log: consoleLog,
      readerHostTokenProvider: async () =>
        (await import('@stripe/stripe-terminal-react-native')).AppsOnDevicesConnectionTokenProvider,
    })
  : noCardReader;
