import NetInfo, { type NetInfoState } from '@react-native-community/netinfo';
import { setStringAsync } from 'expo-clipboard';
import { Appearance, AppState, BackHandler, DeviceEventEmitter, Linking, Share } from 'react-native';
import type { AppStateStatus, ColorScheme, Device, NetworkState, Stop } from '../device.types';
import { entryPoints } from './entry-points';

const stopOf =
  (subscription: { remove(): void }): Stop =>
  () =>
    subscription.remove();

// Not yet knowing is no reason to stop selling online.
const toNetworkState = ({ isConnected, isInternetReachable }: NetInfoState): NetworkState => ({
  isConnected: isConnected !== false,
  isInternetReachable: isInternetReachable ?? null,
});
const toAppState = (status: string): AppStateStatus =>
  status === 'active' || status === 'background' ? status : 'inactive';
const toColorScheme = (scheme: unknown): ColorScheme | null =>
  scheme === 'light' || scheme === 'dark' ? scheme : null;

/** The facilities that React Native has ready. */
export const system = {
  network: {
    entryPoints,
    query: async () => toNetworkState(await NetInfo.fetch()),
    subscribe: (listener) => NetInfo.addEventListener((state) => listener(toNetworkState(state))),
  },
  appState: {
    current: () => toAppState(AppState.currentState),
    subscribe: (listener) => stopOf(AppState.addEventListener('change', (status) => listener(toAppState(status)))),
  },
  appearance: {
    colorScheme: () => toColorScheme(Appearance.getColorScheme()),
    subscribe: (listener) =>
      stopOf(Appearance.addChangeListener(({ colorScheme }) => listener(toColorScheme(colorScheme)))),
  },
  backButton: {
    subscribe: (handler) => stopOf(BackHandler.addEventListener('hardwareBackPress', () => handler())),
  },
  links: {
    open: (url) => Linking.openURL(url),
    initial: async () => (await Linking.getInitialURL()) ?? null,
    subscribe: (listener) => stopOf(Linking.addEventListener('url', ({ url }) => listener(url))),
  },
  clipboard: {
    async setString(text) {
      if (!(await setStringAsync(text))) throw new Error('The text could not be copied.');
    },
  },
  share: {
    share: async (content) => ((await Share.share(content)).action === Share.sharedAction ? 'shared' : 'dismissed'),
  },
  events: {
    emit: (name, payload) => DeviceEventEmitter.emit(name, payload),
    subscribe: (name, listener) => stopOf(DeviceEventEmitter.addListener(name, listener)),
  },
  errors: {
    getGlobalHandler: () => ErrorUtils.getGlobalHandler(),
    setGlobalHandler: (handler) => ErrorUtils.setGlobalHandler(handler),
  },
} satisfies Partial<Device>;
