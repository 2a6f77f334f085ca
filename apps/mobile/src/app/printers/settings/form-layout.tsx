import { Grid, Stack, Text, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';

export function Hint({ children }: { readonly children: ReactNode }) {
  return (
    <Text variant="caption" tone="muted">
      {children}
    </Text>
  );
}

/** Side by side on a tablet, one below the other on a phone. */
export function Pair({ children }: { readonly children: ReactNode }) {
  return <Grid columns={useLayout().isTablet ? 2 : 1}>{children}</Grid>;
}

export function Labelled({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <Stack gap="sm">
      <Text variant="label">{label}</Text>
      {children}
    </Stack>
  );
}
