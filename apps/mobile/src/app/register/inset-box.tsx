import { makeStyles, space, Stack } from '@brivel/ui';
import type { ComponentProps } from 'react';

/** Sets a few things apart inside a panel or a sheet. */
export function InsetBox({ style, ...props }: ComponentProps<typeof Stack>) {
  return <Stack gap="sm" {...props} style={[useStyles().box, style]} />;
}

const useStyles = makeStyles((theme) => ({ box: { padding: space.md, borderRadius: 12, backgroundColor: theme.bg } }));
