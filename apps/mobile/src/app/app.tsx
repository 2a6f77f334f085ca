import { logMobileRuntimeError } from '@brivel/api';
import { KovraErrorBoundary, useTheme } from '@brivel/ui';
import { useEffect } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { configureGoogleSignIn } from './auth';
import { SessionTree, useRootFlow } from './root';

export function App() {
  // Outside the error boundary: trying again after a crash must not start the app a second time.
  const flow = useRootFlow();
  const theme = useTheme();
  useEffect(() => configureGoogleSignIn(), []);

  return (
    <KovraErrorBoundary report={logMobileRuntimeError}>
      <GestureHandlerRootView style={{ flex: 1, backgroundColor: theme.bg }}>
        <SafeAreaProvider initialMetrics={initialWindowMetrics}>
          <SessionTree flow={flow} />
        </SafeAreaProvider>
      </GestureHandlerRootView>
    </KovraErrorBoundary>
  );
}
