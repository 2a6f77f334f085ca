import { logMobileRuntimeError } from '@brivel/api';
import { KovraErrorBoundary, useTheme } from '@brivel/ui';
import { useEffect } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { initialWindowMetrics, SafeAreaProvider, type Metrics } from 'react-native-safe-area-context';
import { configureGoogleSignIn } from './auth';
import { SessionTree, useRootFlow } from './root';

/** A browser tells only later, and until then nothing would be drawn: a light flash before the loading cover. */
const STARTING_METRICS: Metrics = initialWindowMetrics ?? {
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
  frame: { x: 0, y: 0, width: 0, height: 0 },
};

export function App() {
  // Outside the error boundary: trying again after a crash must not start the app a second time.
  const flow = useRootFlow();
  const theme = useTheme();
  useEffect(() => configureGoogleSignIn(), []);

  return (
    <KovraErrorBoundary report={logMobileRuntimeError}>
      <GestureHandlerRootView style={{ flex: 1, backgroundColor: theme.bg }}>
        <SafeAreaProvider initialMetrics={STARTING_METRICS}>
          <SessionTree flow={flow} />
        </SafeAreaProvider>
      </GestureHandlerRootView>
    </KovraErrorBoundary>
  );
}
