/*
 * Reduces the boot state, the sign-in and the workspace to one root route, and registers that
 * route's screen with the help pages beside it. The step comes from `bootStep`, unless the offline
 * shortcut sets it to `main`; a regulator prompt can take its place, and without a sign-in `Auth`
 * overrides both. To move on, a step's screen calls `refreshBoot`, and a later render names
 * another route. Pairing links and the workday gate depend on that same route, as they belong to
 * the register.
 */
import { signInKey, useAuthStore, type BootGateStep } from '@brivel/core';
import { Coverable, isDarkTheme, PosEntryShell, useTheme } from '@brivel/ui';
import { NavigationContainer, type Theme } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect, useMemo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AuthNavigator } from '../auth';
import {
  bootStep,
  createBootSequence,
  createOfflineShortcut,
  EmployeeContactPrompt,
  OnboardingWizardScreen,
  OpeningTillGate,
  OwnerAccountSetupScreen,
  ownerStatusFor,
  PolicyAcceptanceGateScreen,
  refreshBoot,
  regulatorPromptFor,
  SetupWizardScreen,
  StoreSelectionScreen,
  WorkspaceSetupScreen,
} from '../boot';
import {
  menuBoardNavigationRef,
  onlyInFront,
  screensOf,
  useRunningFlow,
  type HelpRoutes,
  type RootRoutes,
} from '../common';
import { HELP_SCREENS } from '../help';
import { MobileRldImportNotice, RldTransitionGateScreen } from '../regulator';
import { keepRegisterPastExpiry } from '../session';
import { NativeRegisterWorkdayGate, useRegisterCovered } from '../workday';
import { keepStepUnderneath } from './keep-step-underneath';
import { MainNavigator } from './main-navigator';
import { navigateToPendingMenuBoardPairing, subscribeToMenuBoardPairingLinks } from './pairing-links';
import { useActivityNote } from './use-activity-note';

/**
 * `satisfies` turns a boot step without a route into a type error. `Auth` and `RldTransition` are
 * absent because they are no boot steps; the component chooses them itself.
 */
const STEP_ROUTES = {
  loading: 'BootLoading',
  ownerSetup: 'OwnerAccountSetup',
  onboarding: 'Onboarding',
  setupWizard: 'SetupWizard',
  policy: 'PolicyAcceptance',
  storeSelection: 'StoreSelection',
  workspaceSetup: 'WorkspaceSetup',
  main: 'Main',
} as const satisfies Record<BootGateStep, keyof RootRoutes>;

/**
 * Help shares the stack with the steps, so a help page can lie over whichever step is current.
 */
const Stack = createNativeStackNavigator<RootRoutes & HelpRoutes>();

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
  const [sequence, boot] = useRunningFlow(createBootSequence);
  const [, shortcut] = useRunningFlow(() => createOfflineShortcut(recoverySurface));
  const signIn = useAuthStore(signInKey);
  const storeId = useAuthStore((account) => account.storeId);
  const theme = useNavigationTheme();
  const activityNote = useActivityNote();
  // The function that `keepRegisterPastExpiry` returns serves as the cleanup, so its effect ends
  // with this component or with the flag.
  useEffect(() => (recoverySurface ? keepRegisterPastExpiry() : undefined), [recoverySurface]);

  // The shortcut passes over the boot state altogether, and so over the regulator prompt that is
  // drawn from it. It doesn't replace a sign-in: with the shortcut on and `isAuthenticated` false,
  // the route is still `Auth`.
  const step = shortcut.isOn ? 'main' : bootStep(boot, { signIn, storeId, isWorkspaceReady });
  const prompt = shortcut.isOn ? null : regulatorPromptFor(boot, step, storeId);
  const stepRoute = prompt ? 'RldTransition' : STEP_ROUTES[step];
  const route = isAuthenticated ? stepRoute : 'Auth';
  const isGateEnabled = route === 'Main';
  const covered = useRegisterCovered(isGateEnabled);
  usePairingLinks(route === 'Main');
  const ownerStatus = ownerStatusFor(boot, signIn);
  // All entries are built on each render, but they are mere elements, and only `screens[route]` is
  // mounted. `RldTransition` may be null here, because that route is chosen only when there is a
  // prompt.
  const screens: Record<keyof RootRoutes, ReactNode> = {
    Auth: <AuthNavigator />,
    BootLoading: <LoadingGateScreen />,
    OwnerAccountSetup: <OwnerAccountSetupScreen status={ownerStatus} onRefresh={refreshBoot} />,
    Onboarding: (
      <OnboardingWizardScreen ownerSetupComplete={ownerStatus?.required === false} onComplete={refreshBoot} />
    ),
    SetupWizard: <SetupWizardScreen onComplete={refreshBoot} />,
    PolicyAcceptance: (
      // Consent to one text is none to the next.
      <PolicyAcceptanceGateScreen
        key={boot.policyBundle?.bundleVersion}
        bundle={boot.policyBundle}
        onAccepted={refreshBoot}
      />
    ),
    StoreSelection: <StoreSelectionScreen stores={boot.stores} onSelected={refreshBoot} />,
    RldTransition: prompt && (
      <RldTransitionGateScreen {...prompt} onDismiss={sequence.dismissRegulatorPrompt} onConnected={refreshBoot} />
    ),
    WorkspaceSetup: <WorkspaceSetupScreen recoverySurface={recoverySurface} />,
    Main: (
      <OpeningTillGate>
        <MainNavigator />
      </OpeningTillGate>
    ),
  };

  // The step must stay the first screen in the stack, since `keepStepUnderneath` compares the
  // lowest route with `routeNames[0]`. The workday gate stands outside `Coverable`, so it isn't
  // covered along with the register.
  return (
    <View style={styles.fill} {...activityNote}>
      <NavigationContainer ref={menuBoardNavigationRef} theme={theme} documentTitle={KEEP_PAGE_TITLE}>
        <Coverable covered={covered}>
          {!covered && route !== 'OwnerAccountSetup' && <EmployeeContactPrompt />}
          <Stack.Navigator
            screenOptions={{ headerShown: false, animation: 'fade' }}
            UNSTABLE_router={keepStepUnderneath}
          >
            <Stack.Screen name={route} layout={onlyInFront}>
              {() => screens[route]}
            </Stack.Screen>
            {isAuthenticated && screensOf<HelpRoutes>(Stack, HELP_SCREENS)}
          </Stack.Navigator>
          <MobileRldImportNotice />
        </Coverable>
        <NativeRegisterWorkdayGate enabled={isGateEnabled} />
      </NavigationContainer>
    </View>
  );
}

/** The tabs need a moment to mount before they can be navigated. */
const PAIRING_DELAY_MS = 250;

function usePairingLinks(isMainShown: boolean): void {
  // Listens from the first mount, whatever the route, so a link that arrives during sign-in or
  // boot is kept until `Main` is there.
  useEffect(() => subscribeToMenuBoardPairingLinks(), []);
  useEffect(() => {
    // If `Main` goes away within the delay, the cleanup cancels the attempt and the code stays
    // pending for the next time.
    const timer = isMainShown ? setTimeout(navigateToPendingMenuBoardPairing, PAIRING_DELAY_MS) : undefined;
    return () => clearTimeout(timer);
  }, [isMainShown]);
}

function LoadingGateScreen() {
  return <PosEntryShell phase="checking-access" />;
}

/**
 * Otherwise the container would set the web page's title from the current route.
 */
const KEEP_PAGE_TITLE = { enabled: false };

const FONTS: Theme['fonts'] = {
  regular: { fontFamily: 'System', fontWeight: '400' },
  medium: { fontFamily: 'System', fontWeight: '500' },
  bold: { fontFamily: 'System', fontWeight: '600' },
  heavy: { fontFamily: 'System', fontWeight: '700' },
};

function useNavigationTheme(): Theme {
  const theme = useTheme();
  // The same object is kept until the theme changes, so other renders of the root don't pass a new
  // theme to all its readers.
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

/**
 * The wrapper exists for the activity handlers and must fill the screen, or the navigator inside
 * would have no height to fill.
 */
const styles = StyleSheet.create({ fill: { flex: 1 } });
