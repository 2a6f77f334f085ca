import { makeStyles, space } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';

/** Sets a sheet's figures apart from its words. */
export function AmountBox({ label, children }: { readonly label?: string; readonly children: ReactNode }) {
  return (
    <View role="group" aria-label={label} style={useStyles().box}>
      {children}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  box: {
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
    borderRadius: 14,
    backgroundColor: theme.surfaceAlt,
  },
}));
