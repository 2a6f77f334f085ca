import {
  BrivelI18nProvider,
  signInKey,
  useAuthStore,
  useNativeThemeMode,
  useStore,
  useWorkspaceStore,
} from '@brivel/core';
import { NativeOfflineSync, useOutboxReady } from '@brivel/offline';
import { ToastHost, useInsets, useTheme, WebShellLoading } from '@brivel/ui';
import { QueryClientProvider } from '@tanstack/react-query';
import { useMemo, type ReactNode } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { useConnectivity } from '../connectivity';
import { DemoModeBanner } from '../demo';
import { NativeRootNavigator } from '../navigation';
import { StripeTerminalBoot } from '../payments';
import { AndroidUpdateNotice } from '../updates';
import { DeviceStorage } from './device-storage';
import { scopeOf } from './owner-switch';
import type { RootFlow } from './root-flow';

/** Everything that belongs to one owner. A change of owner builds it anew, so no screen keeps another's data. */
export function SessionTree({ flow }: { readonly flow: RootFlow }) {
  const { i18n, fatal, bootReady, demoSession, queryClient } = useStore(flow, (state) => state);
  const isHydrated = useAuthStore((account) => account.isHydrated);
  // Not the account's scope: that also changes when a slow profile arrives, which must not empty a form.
  const ownerKey = useAuthStore((account) =>
    demoSession ? scopeOf(demoSession).key : JSON.stringify([signInKey(account), account.storeId]),
  );

  if (fatal) throw fatal;
  if (!isHydrated || !bootReady || !i18n) return <WebShellLoading safeArea />;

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
                  <Surface />
                </BelowBanner>
              </>
            ) : (
              <Surface />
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

/** The banner has made room for the status bar already. */
function BelowBanner({ children }: { readonly children: ReactNode }) {
  const insets = useInsets();
  const remaining = useMemo(() => ({ ...insets, top: 0 }), [insets]);
  return <SafeAreaInsetsContext value={remaining}>{children}</SafeAreaInsetsContext>;
}

function Surface() {
  // Here too, not only behind the tabs: the steps before them wait for a lost connection to return.
  useConnectivity();
  const isAuthenticated = useAuthStore((account) => account.isAuthenticated);
  const isWorkspaceReady = useWorkspaceStore((workspace) => workspace.isWorkspaceReady);
  return (
    <View style={styles.fill}>
      <NativeRootNavigator isAuthenticated={isAuthenticated} isWorkspaceReady={isWorkspaceReady} />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
