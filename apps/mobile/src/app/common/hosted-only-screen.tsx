import { apiRuntimeConfig, isProductionOfflineRuntime } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { Button, FormScreen, IconTile, Text } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import { useCallback, useSyncExternalStore } from 'react';
import { ABOVE_TAB_BAR } from './navigator-options';
import { createSharedProductionScreen, type HostedRoute } from './product-surface';

export interface HostedPageOptions {
  /** The page's name in the main app's settings. */
  readonly mainAppLocation?: string;
}

function HostedPageNotice({ title, mainAppLocation }: HostedPageOptions & { readonly title: string }) {
  const navigation = useNavigation();
  // During its first render a screen is not on the stack yet, so the answer is asked for again afterwards.
  const onFocus = useCallback((listener: () => void) => navigation.addListener('focus', listener), [navigation]);
  const canGoBack = useSyncExternalStore(onFocus, () => navigation.canGoBack());
  return (
    <FormScreen centered edges={ABOVE_TAB_BAR}>
      <IconTile name="cloud" />
      <Text variant="title">{title}</Text>
      <Text role="alert">
        Available in the main app when connected. Save or complete this register’s work, then use Return to main app.
        Your offline orders and recovery tools stay on this device.
      </Text>
      {mainAppLocation ? <Text variant="strong">{`In the main app, open Settings → ${mainAppLocation}.`}</Text> : null}
      {!isProductionOfflineRuntime() && (
        <Text tone="muted">
          The on-device demo focuses on offline checkout. Use the hosted demo for administration.
        </Text>
      )}
      {!apiRuntimeConfig.webAppBaseUrl && (
        <Text tone="muted">
          The main app address is not configured in this build. Local register and recovery tools remain available.
        </Text>
      )}
      {canGoBack && <Button variant="secondary" icon="arrow-left" label="Back" onPress={() => navigation.goBack()} />}
    </FormScreen>
  );
}

/** The screen that stands for a page which exists only in the web register. Its `hashRoute` tells which page. */
export function createHostedOnlyScreen(route: HostedRoute, title = 'This page', options: HostedPageOptions = {}) {
  function HostedOnlyScreen() {
    return <HostedPageNotice title={title} {...options} />;
  }
  const hashRoute = (params?: unknown): string => (typeof route === 'string' ? route : route(asRecord(params)));
  return Object.assign(createSharedProductionScreen<object>(HostedOnlyScreen, route), { hashRoute });
}
