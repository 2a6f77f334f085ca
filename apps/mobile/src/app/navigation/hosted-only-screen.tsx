import { apiRuntimeConfig, isProductionOfflineRuntime, useTexts } from '@brivel/core';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { Button, FormScreen, IconTile, Text } from '@brivel/ui';
import { useNavigation } from '@react-navigation/native';
import { useCallback, useSyncExternalStore } from 'react';
import { hostedOnlyTexts, type HostedPageTitle } from './hosted-only-texts';
import { ABOVE_TAB_BAR } from './navigator-options';

/** A page's address in the web register, or how the navigation parameters give it. */
export type HostedRoute = string | ((params: UnknownRecord) => string);

export interface HostedPageOptions {
  /** The page's name in the main app's settings. */
  readonly mainAppLocation?: string;
}

function HostedPageNotice({ title, mainAppLocation }: HostedPageOptions & { readonly title: HostedPageTitle }) {
  const t = useTexts(hostedOnlyTexts);
  const navigation = useNavigation();
  // During its first render a screen is not on the stack yet, so the answer is asked for again afterwards.
  const onFocus = useCallback((listener: () => void) => navigation.addListener('focus', listener), [navigation]);
  const canGoBack = useSyncExternalStore(onFocus, () => navigation.canGoBack());
  return (
    <FormScreen centered edges={ABOVE_TAB_BAR}>
      <IconTile name="cloud" />
      <Text variant="title">{t.titles[title]}</Text>
      <Text role="alert">{t.notice}</Text>
      {mainAppLocation ? <Text variant="strong">{t.location(mainAppLocation)}</Text> : null}
      {!isProductionOfflineRuntime() && <Text tone="muted">{t.demo}</Text>}
      {!apiRuntimeConfig.webAppBaseUrl && <Text tone="muted">{t.noAddress}</Text>}
      {canGoBack && <Button variant="secondary" icon="arrow-left" label={t.back} onPress={() => navigation.goBack()} />}
    </FormScreen>
  );
}

/** The screen that stands for a page which exists only in the web register. Its `hashRoute` tells which page. */
export function createHostedOnlyScreen(
  route: HostedRoute,
  title: HostedPageTitle = 'This page',
  options: HostedPageOptions = {},
) {
  function HostedOnlyScreen() {
    return <HostedPageNotice title={title} {...options} />;
  }
  const hashRoute = (params?: unknown): string => (typeof route === 'string' ? route : route(asRecord(params)));
  return Object.assign(HostedOnlyScreen, { hashRoute });
}
