import { type BootGateStep, signInKey, touchNativeRegisterActivity, useAuthStore } from '@brivel/core';
import { isDarkTheme, menuBoardNavigationRef, PosEntryShell, useTheme } from '@brivel/ui';
import { NavigationContainer, type Theme } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect, useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AuthNavigator } from '../auth/auth-navigator';
import { MainNavigator } from '../navigation/main-navigator';
import { EmployeeContactPrompt } from './employee-contact/employee-contact-prompt';
import { OnboardingWizardScreen } from './onboarding/onboarding-wizard-screen';
import { OpeningTillGate } from './opening-till/opening-till-gate';
import { OwnerAccountSetupScreen } from './owner-setup/owner-account-setup-screen';
import { PolicyAcceptanceGateScreen } from './policy/policy-acceptance-gate-screen';
import { createBootSequence, refreshBoot } from './sequence/boot-sequence';
import { bootStep, ownerStatusFor } from './sequence/boot-state';
import { forgetRegisterOnSignOut } from './sequence/forget-register';
import { SetupWizardScreen } from './setup-wizard/setup-wizard-screen';
import { StoreSelectionScreen } from './store-selection/store-selection-screen';
import { useRunningFlow } from '../flows/use-running-flow';
import { WorkspaceSetupScreen } from './workspace-setup/workspace-setup-screen';

const STEP_ROUTES = {
  loading: 'BootLoading',
  ownerSetup: 'OwnerAccountSetup',
  onboarding: 'Onboarding',
  setupWizard: 'SetupWizard',
  policy: 'PolicyAcceptance',
  storeSelection: 'StoreSelection',
  workspaceSetup: 'WorkspaceSetup',
  main: 'Main',
} as const satisfies Record<BootGateStep, string>;

type RootRoute = 'Auth' | (typeof STEP_ROUTES)[BootGateStep];

const Stack = createNativeStackNavigator<Record<RootRoute, undefined>>();

export interface NativeRootNavigatorProps {
  readonly isAuthenticated: boolean;
  readonly isWorkspaceReady: boolean;
  /** It runs as the offline register inside the host of the web register, which owns the session. */
  readonly recoverySurface?: boolean;
}

/** Shows the one step that stands between the signed-in person and the register. */
export function NativeRootNavigator({
  isAuthenticated,
  isWorkspaceReady,
  recoverySurface = false,
}: NativeRootNavigatorProps) {
  const [, boot] = useRunningFlow(createBootSequence);
  const signIn = useAuthStore(signInKey);
  const storeId = useAuthStore((account) => account.storeId);
  const theme = useNavigationTheme();
  useEffect(() => (recoverySurface ? undefined : forgetRegisterOnSignOut()), [recoverySurface]);

  const route = isAuthenticated ? STEP_ROUTES[bootStep(boot, { signIn, storeId, isWorkspaceReady })] : 'Auth';
  const ownerStatus = ownerStatusFor(boot, signIn);
  const screens: Record<RootRoute, ReactNode> = {
    Auth: <AuthNavigator />,
    BootLoading: <LoadingGateScreen />,
    OwnerAccountSetup: <OwnerAccountSetupScreen status={ownerStatus} onRefresh={refreshBoot} />,
    Onboarding: (
      <OnboardingWizardScreen ownerSetupComplete={ownerStatus?.required === false} onComplete={refreshBoot} />
    ),
    SetupWizard: <SetupWizardScreen onComplete={refreshBoot} />,
    PolicyAcceptance: <PolicyAcceptanceGateScreen bundle={boot.policyBundle} onAccepted={refreshBoot} />,
    StoreSelection: <StoreSelectionScreen stores={boot.stores} onSelected={refreshBoot} />,
    WorkspaceSetup: <WorkspaceSetupScreen recoverySurface={recoverySurface} />,
    Main: (
      <OpeningTillGate>
        <MainNavigator />
      </OpeningTillGate>
    ),
  };

  return (
    <View style={styles.fill} onStartShouldSetResponderCapture={noteActivity}>
      <NavigationContainer ref={menuBoardNavigationRef} theme={theme} documentTitle={KEEP_PAGE_TITLE}>
        {route !== 'OwnerAccountSetup' && <EmployeeContactPrompt />}
        <Stack.Navigator screenOptions={{ headerShown: false, animation: 'fade' }}>
          <Stack.Screen name={route}>{() => screens[route]}</Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>
    </View>
  );
}

function LoadingGateScreen() {
  return <PosEntryShell phase="checking-access" />;
}

/** Sees every press, by finger or mouse, on its way to a control, and takes none. */
function noteActivity(): boolean {
  touchNativeRegisterActivity();
  return false;
}

const KEEP_PAGE_TITLE = { enabled: false };

const FONTS: Theme['fonts'] = {
  regular: { fontFamily: 'System', fontWeight: '400' },
  medium: { fontFamily: 'System', fontWeight: '500' },
  bold: { fontFamily: 'System', fontWeight: '600' },
  heavy: { fontFamily: 'System', fontWeight: '700' },
};

function useNavigationTheme(): Theme {
  const theme = useTheme();
  return useMemo(
    () => ({
      dark: isDarkTheme(theme),
      fonts: FONTS,
      colors: {
        primary: theme.primary,
        background: theme.bg,
        card: theme.surface,
        text: theme.ink,
        border: theme.border,
        notification: theme.danger,
      },
    }),
    [theme],
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
