import { apiRuntimeConfig, authStore, connectivityStore, signInKey, useAuthStore, useStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { useOutboxReady } from '@brivel/offline';
import { PosEntryShell } from '@brivel/ui';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { NativeProductSurfaceProvider, useFlowInstance, WITHOUT_HEADER } from '../../common';
import { useConnectivity } from '../../connectivity';
import { NativeRootNavigator } from '../../navigation';
import { keepRegisterPastExpiry, tellNextPersonOfUnsentSales } from '../../session';
import { WebShellScreen } from '../shell/web-shell-screen';
import { OfflineRegister } from './offline-register';
import { createOfflineRegisterMode } from './offline-register-mode';

interface AccountGates {
  readonly isAuthenticated: boolean;
  readonly isWorkspaceReady: boolean;
}

export interface DualSurfaceRootNavigatorProps extends AccountGates {
  /** A demo never runs in the web register. */
  readonly forceNativeSurface: boolean;
}

const Stack = createNativeStackNavigator<{ WebShell: undefined }>();
const KEEP_PAGE_TITLE = { enabled: false };

export const usesWebSurface = (forceNativeSurface: boolean): boolean =>
  !forceNativeSurface && apiRuntimeConfig.webAppBaseUrl.trim() !== '';

/** The one place that chooses between the web register and the device's own screens. */
export function DualSurfaceRootNavigator({ forceNativeSurface, ...gates }: DualSurfaceRootNavigatorProps) {
  // Here too, not only behind the tabs: the steps before them wait for a lost connection to return.
  const { checkNow } = useConnectivity();
  if (usesWebSurface(forceNativeSurface)) return <WebSurface {...gates} onCheckConnection={() => void checkNow()} />;
  return (
    <NativeProductSurfaceProvider>
      <NativeRootNavigator {...gates} />
    </NativeProductSurfaceProvider>
  );
}

/** Only the page can renew a refused token, and in an outage nobody could sign in anew. */
function keepPageSignIn(isRegisterOpen: boolean): Stop {
  let release: Stop | null = null;
  // Not released with the line's return, which may last for seconds.
  function follow(): void {
    if (!isRegisterOpen || !connectivityStore.isConnected()) release ??= authStore.takeRenewal();
  }
  const unsubscribe = connectivityStore.subscribe(follow);
  follow();
  return () => {
    unsubscribe();
    release?.();
  };
}

function WebSurface({ onCheckConnection, ...gates }: AccountGates & { readonly onCheckConnection: () => void }) {
  const mode = useFlowInstance(createOfflineRegisterMode);
  const isOffline = useStore(mode, (state) => state.isOn);
  // The page renews its token by itself, and says when a sign-in has really ended.
  useEffect(() => keepRegisterPastExpiry(), []);
  useEffect(() => keepPageSignIn(isOffline), [isOffline]);
  useEffect(() => tellNextPersonOfUnsentSales(), []);

  if (isOffline) {
    return (
      <OfflineRegister mode={mode} onCheckConnection={onCheckConnection}>
        <RecoveryScreens {...gates} />
      </OfflineRegister>
    );
  }
  return (
    <NavigationContainer documentTitle={KEEP_PAGE_TITLE}>
      <Stack.Navigator screenOptions={WITHOUT_HEADER}>
        <Stack.Screen name="WebShell">
          {() => <WebShellScreen onOpenOfflineRegister={() => void mode.open()} />}
        </Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>
  );
}

/** The web surface outlasts a change of account or store, and doesn't wait for the database. These screens must. */
function RecoveryScreens(gates: AccountGates) {
  const ownerKey = useAuthStore((account) => JSON.stringify([signInKey(account), account.storeId]));
  const isStorageOpen = useOutboxReady();
  if (gates.isWorkspaceReady && !isStorageOpen) return <PosEntryShell phase="preparing-offline" />;
  return (
    <NativeProductSurfaceProvider>
      <NativeRootNavigator key={ownerKey} {...gates} recoverySurface />
    </NativeProductSurfaceProvider>
  );
}
