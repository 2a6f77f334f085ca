import {
  BrivelI18nProvider,
  useAuthStore,
  useNativeThemeMode,
  useStore,
  useWorkspaceStore,
  type I18n,
} from '@brivel/core';
import { NativeOfflineSync, useOutboxReady } from '@brivel/offline';
import { BelowBanner, ToastHost, useTheme, WebShellLoading } from '@brivel/ui';
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';
import { DemoModeBanner } from '../demo';
import { StripeTerminalBoot } from '../payments';
import { AndroidUpdateNotice } from '../updates';
import { AndroidStartupFrame, DualSurfaceRootNavigator, usesWebSurface } from '../web-shell';
import { createAccountKey } from './account-key';
import { DeviceStorage } from './device-storage';
import { scopeOf } from './owner-switch';
import type { RootFlow } from './root-flow';

/** The app under its start-up cover. */
export function SessionTree({ flow }: { readonly flow: RootFlow }) {
  const { i18n, fatal, bootReady, demoSession } = useStore(flow, (state) => state);
  const isHydrated = useAuthStore((account) => account.isHydrated);
  if (fatal) throw fatal;

  const isHosted = usesWebSurface(demoSession !== null);
  const isReady = isHydrated && bootReady && i18n !== null;
  return (
    <AndroidStartupFrame enabled={isHosted} sessionReady={isReady}>
      {isReady ? <OwnerTree flow={flow} i18n={i18n} /> : !isHosted && <WebShellLoading safeArea />}
    </AndroidStartupFrame>
  );
}

/** Everything that belongs to one owner. A change of owner builds it anew, so no screen keeps another's data. */
function OwnerTree({ flow, i18n }: { readonly flow: RootFlow; readonly i18n: I18n }) {
  const { demoSession, queryClient } = useStore(flow, (state) => state);
  const [accountKey] = useState(createAccountKey);
  const ownerKey = useAuthStore((account) => {
    if (demoSession) return scopeOf(demoSession).key;
    // There it is the page that changes the account, and building it anew would reload it.
    if (usesWebSurface(false)) return 'production';
    // Not the account's scope: that also changes when a slow profile arrives, which must not empty a form.
    return accountKey(account);
  });

  return (
    <BrivelI18nProvider i18n={i18n}>
      <DeviceStorage owner={demoSession}>
        <QueryClientProvider key={ownerKey} client={queryClient}>
          <StripeTerminalBoot>
            <ReadyNativeOfflineSync />
            <ThemedStatusBar />
            {demoSession ? (
              <>
                <DemoModeBanner
                  session={demoSession}
                  onExit={flow.exitDemo}
                  onReset={() => flow.resetDemo(demoSession)}
                />
                <BelowBanner>
                  <Surface isDemo />
                </BelowBanner>
              </>
            ) : (
              <Surface isDemo={false} />
            )}
            <ToastHost />
            <AndroidUpdateNotice />
          </StripeTerminalBoot>
        </QueryClientProvider>
      </DeviceStorage>
    </BrivelI18nProvider>
  );
}

function ReadyNativeOfflineSync() {
  return useOutboxReady() ? <NativeOfflineSync /> : null;
}

function ThemedStatusBar() {
  const barStyle = useNativeThemeMode() === 'light' ? 'dark-content' : 'light-content';
  return <StatusBar barStyle={barStyle} backgroundColor={useTheme().bg} />;
}

function Surface({ isDemo }: { readonly isDemo: boolean }) {
  const isAuthenticated = useAuthStore((account) => account.isAuthenticated);
  const isWorkspaceReady = useWorkspaceStore((workspace) => workspace.isWorkspaceReady);
  return (
    <View style={styles.fill}>
      <DualSurfaceRootNavigator
        forceNativeSurface={isDemo}
        isAuthenticated={isAuthenticated}
        isWorkspaceReady={isWorkspaceReady}
      />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
