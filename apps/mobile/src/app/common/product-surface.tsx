import { apiRuntimeConfig, createStore, getActiveOfflineRuntimeScope, useStore } from '@brivel/core';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { createContext, useContext, type ComponentType, type ReactNode } from 'react';

/** A page's address in the web register, or how the navigation parameters give it. */
export type HostedRoute = string | ((params: UnknownRecord) => string);

type WebPage = ComponentType<{ readonly initialHashRoute?: string }>;

const NativeProductSurface = createContext(false);
const webShell = createStore<{ readonly Page: WebPage | null }>({ Page: null });

/** The web shell stands after the screens that it may stand in for, so the start of the app hands it in. */
export const handInWebShellScreen = (Page: WebPage): void => webShell.setState({ Page });

/** Below it every screen is the device's own. */
export function NativeProductSurfaceProvider({ children }: { readonly children: ReactNode }) {
  return <NativeProductSurface value>{children}</NativeProductSurface>;
}

export const useNativeProductSurface = (): boolean => useContext(NativeProductSurface);

/** The web register serves the real business only, never a demo. */
export function shouldUseSharedProductUi(webAppAddress: string, scopeKey: string): boolean {
  return webAppAddress.trim() !== '' && (scopeKey === 'production' || scopeKey.startsWith('production:'));
}

export interface SharedScreenOptions {
  /** Replaces the route when it gives a text. */
  readonly resolveRoute?: (params: UnknownRecord, route: string) => string | null | undefined;
  /** True when this visit needs the device's hardware. */
  readonly nativeHardwareHandoff?: (params: UnknownRecord) => boolean;
}

/** A screen that is the web register's page at `route` outside the device's own surface, and `Screen` inside it. */
export function createSharedProductionScreen<Props extends object>(
  Screen: ComponentType<Props>,
  route: HostedRoute,
  { resolveRoute, nativeHardwareHandoff }: SharedScreenOptions = {},
) {
  function SharedProductionScreen(props: Props) {
    const isNative = useNativeProductSurface();
    const { Page } = useStore(webShell, (state) => state);
    const params = asRecord(asRecord(asRecord(props).route).params);
    const isServed = shouldUseSharedProductUi(apiRuntimeConfig.webAppBaseUrl, getActiveOfflineRuntimeScope().key);
    if (isNative || !Page || !isServed || nativeHardwareHandoff?.(params)) return <Screen {...props} />;

    const hashRoute = typeof route === 'string' ? route : route(params);
    return <Page initialHashRoute={resolveRoute?.(params, hashRoute) ?? hashRoute} />;
  }
  SharedProductionScreen.displayName = `Shared(${Screen.displayName || Screen.name || 'Screen'})`;
  return SharedProductionScreen;
}
