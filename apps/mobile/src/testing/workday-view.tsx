import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { View } from 'react-native';
import { App as WholeApp } from '../app/app';
import { NativePosBreakIndicator, ShiftEndButton, useRegisterCovered } from '../app/workday';

const queryClient = new QueryClient();

/** The whole app, with the register screen's two workday controls above it. */
export function App() {
  return (
    <View style={{ flex: 1 }}>
      {!useRegisterCovered(true) && (
        <QueryClientProvider client={queryClient}>
          <NativePosBreakIndicator />
          <ShiftEndButton />
        </QueryClientProvider>
      )}
      <WholeApp />
    </View>
  );
}
