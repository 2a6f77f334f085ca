import type { ViewProps } from 'react-native';
import { makeStyles } from '../look/theme';
import { space } from '../look/tokens';
import { ClearOfToasts } from '../toasts/clear-of-toasts';

/** The foot of a pane, with its sums and its main action. No toast covers it. */
export function Footer({ style, ...props }: Omit<ViewProps, 'onLayout'>) {
  return <ClearOfToasts {...props} style={[useStyles().footer, style]} />;
}

const useStyles = makeStyles((theme) => ({
  footer: {
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
    borderTopWidth: 1,
    borderTopColor: theme.border,
    backgroundColor: theme.surface,
  },
}));
